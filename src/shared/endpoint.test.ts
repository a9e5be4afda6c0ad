/*
 * Checks that a port written into an endpoint is read back, and that digits without a slash after
 * them give none.
 */
import { expect, it } from 'vitest';
import { endpointForPort, portFromEndpoint } from './endpoint.ts';

it.each([
  [endpointForPort(4301), 4301],
  ['http://[::1]:4301/graphql', 4301],
  ['http://localhost:4301', undefined],
  ['https://engine.example/graphql', undefined],
  ['', undefined],
  [null, undefined],
])('the port of %s is %s', (endpoint, port) => {
  expect(portFromEndpoint(endpoint)).toBe(port);
});
