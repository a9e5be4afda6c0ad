/*
 * Runs the server's whole life cycle on real ports: switching it on and off, moving it to another
 * port, and stopping it under load. The settings, the state and the listener are shared by the
 * tests, so each test begins by stopping the server and writing the settings anew. Starting
 * returns before the port is open, which is why the tests poll for the status instead of reading
 * it once.
 */
import { once } from 'node:events';
import { type AddressInfo, connect, createServer } from 'node:net';
import { afterAll, beforeEach, expect, it } from 'vitest';
import { Agent } from '../../../test/agent.ts';
import { freePort } from '../../../test/free-port.ts';
import { persistence } from '../persistence/index.ts';
import { getAgentStatus, setAgentStatus } from './agent-status.ts';
import { initMcp, setMcpEnabled, setMcpPort, startMcp, stopMcp } from './lifecycle.ts';
import { getMcpState } from './state.ts';

/**
 * With port 0 the system picks a free one. It stays taken until `free` is called, which resolves
 * when the server has closed.
 */
async function takePort() {
  const server = createServer();
  await once(server.listen(0, '127.0.0.1'), 'listening');
  const { port } = server.address() as AddressInfo;
  return { port, free: () => once(server.close(), 'close') };
}
/**
 * Gives an assertion that is retried until it holds or times out, so it must be awaited.
 */
const status = () => expect.poll(() => getMcpState().status);

// The order matters: the old listener goes first, then the settings are written, and `initMcp`
// copies them into the state.
beforeEach(async () => {
  await stopMcp();
  persistence.setMcpEnabled(true);
  persistence.setMcpPort(await freePort());
  initMcp();
});
afterAll(stopMcp);

it('follows its switch', async () => {
  const { port } = getMcpState();
  expect(getMcpState()).toEqual({ status: 'stopped', enabled: true, port });
  startMcp();
  await status().toBe('running');
  const running = { status: 'running', enabled: true, port, endpoint: `http://127.0.0.1:${port}/mcp` };
  // Switching on what already runs leaves the listener alone, so the endpoint stays the same.
  expect(await setMcpEnabled(true)).toEqual(running);
  setAgentStatus({ message: 'Looking' }, {});
  expect(await setMcpEnabled(false)).toEqual({ status: 'disabled', enabled: false, port });
  expect(getAgentStatus()).toBeNull();
  startMcp();
  // No polling is needed: with the switch off, `startMcp` sets the state before it returns.
  expect(getMcpState().status).toBe('disabled');
  expect(persistence.getMcpEnabled()).toBe(false);
});

it('tells that its port is taken, and works on another one', async () => {
  const { port, free } = await takePort();
  // The server is enabled, so setting the port also starts it. The promise resolves before the
  // outcome of listening is known.
  await setMcpPort(port);
  await status().toBe('port-conflict');
  expect(getMcpState()).toMatchObject({ port, error: `Port ${port} is already in use` });
  expect(getMcpState().endpoint).toBeUndefined();
  await setMcpPort(await freePort());
  await status().toBe('running');
  expect(getMcpState().error).toBeUndefined();
  await free();
});

// `Math.trunc` leaves NaN and Infinity as they are, so all four values reach the schema, fail
// there, and the stored port is used instead.
it.each([1023, 65_536, Number.NaN, Number.POSITIVE_INFINITY])('keeps its port when it is to be %d', async (wanted) => {
  const { port } = getMcpState();
  expect((await setMcpPort(wanted)).port).toBe(port);
  expect(persistence.getMcpPort()).toBe(port);
});

it('stops at once, whatever an agent keeps open', async () => {
  startMcp();
  await status().toBe('running');
  const { port, endpoint } = getMcpState();
  await Agent.connect(endpoint!);
  const half = connect(port, '127.0.0.1');
  // Announces 100 bytes and sends one, so the request stays unfinished and its connection open.
  half.write('POST /mcp HTTP/1.1\r\nHost: 127.0.0.1\r\nContent-Length: 100\r\n\r\n{');
  half.on('error', () => {}); // cut off, as it should be
  await once(half, 'connect');
  // Listens before the stop, since the close event could otherwise pass unnoticed.
  const ended = new Promise((resolve) => half.on('close', resolve));
  await stopMcp();
  await ended;
  const again = await takePort();
  await again.free();
});

it('ends on the last of several ports that were set at once', async () => {
  const ports = await Promise.all([freePort(), freePort(), freePort()]);
  startMcp();
  // The calls queue up in the order of the array and run one after another, so the third port is
  // the one that remains.
  await Promise.all(ports.map(setMcpPort));
  await status().toBe('running');
  expect(getMcpState().endpoint).toBe(`http://127.0.0.1:${ports[2]}/mcp`);
  await Agent.connect(getMcpState().endpoint!);
  await expect(Agent.connect(`http://127.0.0.1:${ports[1]}/mcp`)).rejects.toThrow();
});
