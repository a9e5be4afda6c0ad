import { once } from 'node:events';
import { createServer, type Server } from 'node:net';

/**
 * Systems hand out higher ones to whoever asks for any port: one of theirs may be taken a moment after it was free. Below
 * lies 10080, which neither `fetch` nor a browser ever asks.
 */
const PORTS = { from: 10_100, count: 11_000 };

/** Each process begins elsewhere, far from those that were started with it. */
const start = Math.floor(((process.pid * 0.618_034) % 1) * PORTS.count);

// Modules are loaded anew for each test file, while what the file before has left may still hold its ports.
const given = globalThis as { portsGiven?: number };

/**
 * A port that stays free until the test takes it, however long that is: whoever gives it away holds another one for it as
 * long as his process lives.
 */
export async function freePort(): Promise<number> {
  for (;;) {
    given.portsGiven = (given.portsGiven ?? 0) + 1;
    const port = PORTS.from + ((start + given.portsGiven) % PORTS.count);
    const sign = await listeningOn(port + PORTS.count);
    if (!sign) continue;
    sign.unref();
    const server = await listeningOn(port);
    if (!server) continue;
    server.close();
    await once(server, 'close');
    return port;
  }
}

/** On all addresses: nobody may hold the port on any of them. */
async function listeningOn(port: number): Promise<Server | undefined> {
  const server = createServer().listen({ port, exclusive: true });
  return once(server, 'listening').then(
    () => server,
    () => undefined,
  );
}
