/*
 * Runs the status line end to end: agents connect to a real server and call a tool, and the tests
 * compare what was broadcast with what getAgentStatus returns. The line is module state shared by
 * all tests, so it is reset before each one.
 */
import { beforeAll, beforeEach, expect, it } from 'vitest';
import { Agent, startAgentServer } from '../../../test/agent.ts';
import { broadcastTo } from '../broadcast.ts';
import { provideDesktop } from '../desktop.ts';
import type { Shell } from '../shell/shell.ts';
import { clearAgentStatus, getAgentStatus } from './agent-status.ts';

let endpoint: string;
const told: unknown[] = [];

beforeAll(async () => {
  endpoint = await startAgentServer();
  // Keeps only the payloads of status events, in order; a cleared line arrives as null.
  broadcastTo(() => [{ send: (event, payload) => event.includes('agentStatus') && told.push(payload) }]);
  provideDesktop({ windows: () => [] } as unknown as Shell);
});
beforeEach(() => {
  // Clear first, then empty the list: clearing a line left by the previous test broadcasts a null
  // that would otherwise be counted here.
  clearAgentStatus();
  told.length = 0;
});

/** No window is open, so the tool itself fails each time. */
const say = (agent: Agent, agentStatus?: object) => agent.call('vandrel_amblet_get_current_page', { agentStatus });
/**
 * Gives null when no line is shown, otherwise prefix and message as one text.
 */
const line = () => getAgentStatus() && `${getAgentStatus()!.prefix}: ${getAgentStatus()!.message}`;

it('shows what the last agent said until it is cleared, whatever became of the call', async () => {
  // The second name has 60 characters, so that its prefix must be cut to 40.
  const [steward, other] = [await Agent.connect(endpoint, 'steward'), await Agent.connect(endpoint, 'o'.repeat(60))];
  const answer = await say(steward, { message: '  Comparing two entities ' });
  expect(answer).toMatchObject({ isError: true, texts: ['No Amblet window is open to run the command.'] });
  expect(told).toEqual([{ prefix: 'steward', message: 'Comparing two entities', since: expect.any(Number) }]);
  // A call without a status leaves the other agent's line standing.
  await say(other);
  expect(line()).toBe('steward: Comparing two entities');
  await say(other, { message: 'Screening' });
  expect(line()).toBe(`${'o'.repeat(40)}: Screening`);
  // Three blanks trim to nothing, which clears the line although another agent wrote it. The
  // clearing after it finds nothing shown and stays silent, hence a single null at the end.
  await say(steward, { message: '   ', timeoutSeconds: 5 });
  clearAgentStatus();
  expect(told.slice(1)).toEqual([expect.objectContaining({ message: 'Screening' }), null]);
});

it('goes with the session of the agent that said it, not with another one', async () => {
  const [first, second] = [await Agent.connect(endpoint, 'first'), await Agent.connect(endpoint, 'second')];
  await say(first, { message: 'Looking' });
  await say(second, { message: 'Deciding' });
  // The line belongs to the second session by now, so the end of the first must not touch it.
  await first.endSession();
  expect(line()).toBe('second: Deciding');
  await second.endSession();
  expect(line()).toBeNull();
});

it('expires, but never takes a later line with it', async () => {
  const agent = await Agent.connect(endpoint);
  await say(agent, { message: 'Opening', timeoutSeconds: 0.05 });
  await expect.poll(line).toBeNull();
  // The 50 ms timer of this line has to be cancelled by the next one. Waiting 100 ms outlasts it,
  // so a timer left running would have cleared "Reading".
  await say(agent, { message: 'Opening', timeoutSeconds: 0.05 });
  await say(agent, { message: 'Reading' });
  await new Promise((resolve) => setTimeout(resolve, 100));
  expect(line()).toBe('Test Agent: Reading');
});

// Each case lies just past a limit: 201 characters where 200 are allowed, 0 seconds where the
// number must be positive, 3601 where 3600 is the most. The arguments are refused before the
// status is set, so nothing is broadcast.
it.each([{ message: 'x'.repeat(201) }, { message: 'x', timeoutSeconds: 0 }, { message: 'x', timeoutSeconds: 3601 }])(
  'leaves the line as it is when an argument breaks a rule',
  async (agentStatus) => {
    const agent = await Agent.connect(endpoint);
    expect((await say(agent, agentStatus)).texts[0]).toMatch(/agentStatus/);
    expect(told).toEqual([]);
  },
);
