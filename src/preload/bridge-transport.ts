import { SHELL_CHANNEL } from '../shared/wire/messages.ts';
import { quietBrowserKeys } from './browser-keys.ts';
import { offerClipboard } from './clipboard.ts';
import { watchGivenFiles } from './given-files.ts';
import { guardLinks } from './links.ts';
import { MainProcess } from './main-process.ts';
import type { Transport } from './transport.ts';

declare global {
  interface Window {
    /** Set by the main process: a window for developers keeps the browser's keys and menus. */
    readonly vandrelDevelopment?: boolean;
  }
}

/** Connects the page with the main process; call it once, before the page's own code runs. */
export function openTransport(): Transport {
  const main = new MainProcess();
  guardLinks((address) => main.send(`${SHELL_CHANNEL}open-link`, address));
  offerClipboard(main);
  if (!window.vandrelDevelopment) quietBrowserKeys();
  return {
    call: (channel, args) => main.call(channel, args),
    send: (channel, payload) => main.send(channel, payload),
    on: (event, listener) => main.on(event, listener),
    pathForFile: watchGivenFiles((files) => main.filePaths(files)),
  };
}
