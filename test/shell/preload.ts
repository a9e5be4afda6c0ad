/*
 * Gives the page a global `transport`, which tests call inside page.evaluate.
 */
import { openTransport } from '../../src/preload/bridge-transport.ts';

globalThis.transport = openTransport();
