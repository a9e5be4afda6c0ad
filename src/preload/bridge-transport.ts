import { MainProcess } from './main-process.ts';
import type { Transport } from './transport.ts';

/** Connects the page with the main process; call it once, before the page's own code runs. */
export function openTransport(): Transport {
  const main = new MainProcess();
  return {
    call: (channel, args) => main.call(channel, args),
    send: (channel, payload) => main.send(channel, payload),
    on: (event, listener) => main.on(event, listener),
    pathForFile: () => '',
  };
}
