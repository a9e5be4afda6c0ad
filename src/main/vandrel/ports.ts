import { once } from 'node:events';
import { connect, createServer } from 'node:net';
import { setTimeout as wait } from 'node:timers/promises';
import { buildMode } from '../build-mode.ts';
import { hasRunFor } from '../running-time.ts';

/** An engine whose program was killed needs up to 2 s to notice and to end; longer on a machine that is busy with tests. */
const FORMER_ENGINE_MS = buildMode === 'production' ? 3_000 : 10_000;

/** A program on this machine takes a connection at once, while Windows needs 2 s to tell that nobody does. */
const ACCEPT_MS = 300;

/** Neither a browser nor `fetch` ever asks these, whoever listens there: other services could be harmed through them. */
const NEVER_ASKED: ReadonlySet<number> = new Set([
  1719, 1720, 1723, 2049, 3659, 4045, 4190, 5060, 5061, 6000, 6566, 6665, 6666, 6667, 6668, 6669, 6679, 6697, 10_080,
]);

/** Whether an engine on this port could be reached at all. */
export const isAskable = (port: number): boolean => !NEVER_ASKED.has(port);

export async function isAnswered(port: number, host: string): Promise<boolean> {
  const socket = connect({ port, host });
  try {
    const isConnected = once(socket, 'connect').then(() => true);
    return await Promise.race([isConnected, hasRunFor(ACCEPT_MS).then(() => false)]);
  } catch {
    return false;
  } finally {
    socket.destroy();
  }
}

/** Opens the port for a moment and gives its number; 0 leaves the choice to the system. */
async function bindOnce(port: number, host: string): Promise<number> {
  const server = createServer().unref();
  server.listen({ port, host, exclusive: true });
  await once(server, 'listening');
  const address = server.address();
  server.close();
  await once(server, 'close');
  if (typeof address !== 'object' || !address) throw new Error('Failed to determine free port');
  return address.port;
}

/** Whether nothing listens on the port, on either of the addresses that "localhost" may stand for. */
export async function checkPortFree(port: number): Promise<boolean> {
  // Windows and macOS let a port be opened on one address while another program listens on all of them, whose callers
  // would then reach us.
  const answers = await Promise.all(['127.0.0.1', '::1'].map((host) => isAnswered(port, host)));
  if (answers.includes(true)) return false;
  try {
    await bindOnce(port, '127.0.0.1');
  } catch {
    return false;
  }
  try {
    await bindOnce(port, '::1');
    return true;
  } catch (error) {
    // Systems without IPv6 have no such address that another program could listen on.
    return (error as NodeJS.ErrnoException).code !== 'EADDRINUSE';
  }
}

/** Gives the former engine of a profile the time to let go of its port. */
export async function becomesFree(port: number, signal: AbortSignal): Promise<boolean> {
  const deadline = performance.now() + FORMER_ENGINE_MS;
  while (!(await checkPortFree(port))) {
    if (performance.now() >= deadline) return false;
    await wait(100, undefined, { signal });
  }
  return true;
}

export async function findFreePort(): Promise<number> {
  for (;;) {
    const port = await bindOnce(0, '127.0.0.1');
    if (isAskable(port) && (await checkPortFree(port))) return port;
  }
}
