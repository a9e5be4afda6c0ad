import { channelOf } from '../shared/bridge/channel-names.ts';
import type { FileDialogRequest, FolderQuestions } from '../shared/wire/file-dialog.ts';
import { SHELL_CHANNEL } from '../shared/wire/messages.ts';
import { quietBrowserKeys } from './browser-keys.ts';
import { offerClipboard } from './clipboard.ts';
import { saveDownload } from './downloads.ts';
import { showFileDialog } from './file-dialog/file-dialog.ts';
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

/** The dialog sees the disk through the main process, and only while one is open. */
function folderQuestions(main: MainProcess): FolderQuestions {
  const ask =
    (question: string) =>
    (...args: string[]) =>
      main.call(`${SHELL_CHANNEL}${question}`, args) as Promise<never>;
  return { list: ask('list-folder'), find: ask('find-path'), create: ask('create-folder') };
}

/** Connects the page with the main process; call it once, before the page's own code runs. */
export function openTransport(): Transport {
  const main = new MainProcess();
  guardLinks({
    openOutside: (address) => void main.call(`${SHELL_CHANNEL}open-link`, [address]).catch(reportError),
    save: (download) => void saveDownload(main, download).catch(reportError),
  });
  offerClipboard(main);
  main.keepUnheard(channelOf('mcpCommand.onRequest')); // an agent waits for the answer
  main.answer('file dialog', (request: FileDialogRequest) => showFileDialog(request, folderQuestions(main)));
  if (!window.vandrelDevelopment) quietBrowserKeys();
  return {
    call: (channel, args) => main.call(channel, args),
    send: (channel, payload) => main.send(channel, payload),
    on: (event, listener) => main.on(event, listener),
    pathForFile: watchGivenFiles((files) => main.filePaths(files)),
  };
}
