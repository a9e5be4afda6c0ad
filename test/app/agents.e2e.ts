/*
 * Runs the program for real and connects agents to its local MCP server over HTTP. The first test
 * moves the server to another port, quits with an agent still connected, starts again on the same
 * user data and expects the same address. The second crashes the page while a command is waiting
 * for it. Both put the running program into `program`, so the hook after a test can remove it even
 * when an expectation failed.
 */
import { afterEach, expect, it } from 'vitest';
import { Agent } from '../agent.ts';
import { freePort } from '../free-port.ts';
import { Program } from './program.ts';
import { endpointOf } from './steps.ts';

let program: Program | undefined;
afterEach(async () => {
  await program?.remove();
  program = undefined;
});

const ACTING = { agentStatus: { message: 'Comparing two entities' } };

it('connects agents at the address that the preferences name, also after a restart', async () => {
  const first = await Program.start();
  program = first;
  const { page } = first;
  await page.getByRole('link', { name: 'Preferences' }).click();
  await page.getByText('Running', { exact: true }).waitFor();
  const port = page.getByRole('spinbutton', { name: 'Port' });
  const given = await port.inputValue();
  // A refused port falls back to the former one on Enter. 65536 is one above the highest TCP port.
  for (const refused of ['80', '65536', '']) {
    await port.fill(refused);
    await port.press('Enter');
    expect(await port.inputValue()).toBe(given);
  }
  // One of the user's own lasts.
  const wanted = await freePort();
  await page.evaluate((chosen) => window.vandrel!.mcp.setPort(chosen), wanted);
  await page.getByText(`http://127.0.0.1:${wanted}/mcp`).first().waitFor();
  await page.getByText('Running', { exact: true }).waitFor();
  // The address is the last run of non-blanks in the command, hence the `$`.
  const address = /http:\S+$/.exec(await page.getByText('claude mcp add').innerText())![0];
  expect(address).toBe(`http://127.0.0.1:${wanted}/mcp`);

  const agent = await Agent.connect(address, 'steward-agent');
  // Not awaited, since the program quits under it; without the catch, a rejection would count as
  // unhandled and fail the run.
  agent.call('vandrel_amblet_get_current_page', ACTING).catch(() => {});
  await page.getByText('steward-agent: Comparing two entities').waitFor();

  // An agent that is still connected keeps nothing from ending.
  expect(await first.quit()).toBe(0);
  // From here on the hook has to remove the second program, which took over the user data of the
  // first.
  program = await Program.start({ userData: first.userData });
  expect(await endpointOf(program)).toBe(address);
  // The old client still sends the session id of the process that ended. The new one does not know
  // it and answers 404, while a fresh connection works.
  await expect(agent.client.listTools()).rejects.toMatchObject({ status: 404 });
  const { tools } = await (await Agent.connect(address)).client.listTools();
  expect(tools.length).toBeGreaterThan(0);

  await program.page.getByRole('link', { name: 'Preferences' }).click();
  await program.page.getByRole('switch', { name: 'Local MCP Server' }).click();
  await program.page.getByText('claude mcp add').waitFor({ state: 'detached' });
  await expect(Agent.connect(address)).rejects.toThrow();
  expect(program.pageErrors).toEqual([]);
});

it('tells an agent at once that the page has crashed under its command', async () => {
  program = await Program.start();
  const { page } = program;
  const agent = await Agent.connect(await endpointOf(program));
  const devTools = await page.context().newCDPSession(page);
  // Busy for good, so that the command is still unanswered.
  await page.evaluate(() => {
    // The loop starts from a timer because `evaluate` would not return if it ran in the evaluated
    // function itself.
    setTimeout(() => {
      for (;;);
    });
  });
  const answer = agent.call('vandrel_amblet_get_current_page', ACTING);
  devTools.send('Page.crash').catch(() => {});
  expect(await answer).toMatchObject({ isError: true, texts: [expect.stringContaining('closed or loaded again')] });
});
