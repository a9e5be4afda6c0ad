/*
 * Holds a real port on all IPv4 addresses, then lets it go, and expects both checks to follow each
 * time.
 */
import { once } from 'node:events';
import { createServer } from 'node:net';
import { expect, it } from 'vitest';
import { freePort } from '../../../test/free-port.ts';
import { checkPortFree, isAnswered } from './ports.ts';

it('finds a program that listens on all addresses by its answer, since not every system refuses its port', async () => {
  const port = await freePort();
  const server = createServer().listen(port, '0.0.0.0');
  await once(server, 'listening');
  expect(await isAnswered(port, '127.0.0.1')).toBe(true);
  expect(await checkPortFree(port)).toBe(false);
  server.close();
  // Waits until the server has ended, so that the checks below meet a released port.
  await once(server, 'close');
  expect(await isAnswered(port, '127.0.0.1')).toBe(false);
  expect(await checkPortFree(port)).toBe(true);
});
