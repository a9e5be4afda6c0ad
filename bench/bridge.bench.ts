/*
 * Times two ways for a page to get data from this process: calls over the shell's transport, and
 * fetches from an HTTP server on localhost. Both answer with the same values, the number 1 or the
 * array of entities. The generator opens shell and server before its first yield and keeps them
 * open while its consumer runs what it was given; the finally block ends both.
 */
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import type { Benchmark } from '../scripts/bench.ts';
import { openTestShell } from '../test/shell/test-shell.ts';

const CALLS = 500;
const HTTP_CALLS = 50;

/** Some 5 MB as JSON. */
const entities = Array.from({ length: 40_000 }, (_, i) => ({
  id: `entity-${i}`,
  name: `Müller & Söhne ${i}`,
  score: i / 7,
  tags: ['a', 'b"c', 'd'],
  note: 'x'.repeat(20),
}));

/** The way to the page that needs an open port: its figures say what ours costs. */
async function loopbackServer() {
  const server = createServer((request, response) => {
    // The page comes from another origin than this port, and without the header its fetch would
    // not get to read the answer.
    response.setHeader('access-control-allow-origin', '*');
    response.end(JSON.stringify(request.url === '/entities' ? entities : 1));
  });
  await new Promise<void>((resolve) => server.listen(0, 'localhost', resolve));
  return { server, url: `http://localhost:${(server.address() as AddressInfo).port}` };
}

export async function* benchmarks(): AsyncGenerator<Benchmark> {
  const { page, close } = await openTestShell({
    handle: async (channel, args) => (channel === 'entities' ? entities : args.length),
  });
  const { server, url } = await loopbackServer();
  try {
    // 500 ms for 500 calls allow a millisecond for each.
    yield {
      name: `${CALLS} small calls, one after the other`,
      limitMs: CALLS,
      run: () =>
        page.evaluate(async (calls) => {
          for (let i = 0; i < calls; i++) await transport.call('small', [i]);
        }, CALLS),
    };
    yield {
      name: `  ${HTTP_CALLS} over loopback HTTP`,
      run: () =>
        page.evaluate(
          async ([address, calls]) => {
            for (let i = 0; i < calls; i++) await (await fetch(address)).json();
          },
          [url, HTTP_CALLS] as const,
        ),
    };
    yield {
      name: 'an answer of 5 MB',
      limitMs: 500,
      // The void drops the answer inside the page. Otherwise evaluate would send the 5 MB back,
      // and that would count too.
      run: () => page.evaluate(async () => void (await transport.call('entities', []))),
    };
    yield {
      name: '  the same over loopback HTTP',
      run: () => page.evaluate(async (address) => void (await (await fetch(address)).json()), `${url}/entities`),
    };
  } finally {
    server.close();
    await close();
  }
}
