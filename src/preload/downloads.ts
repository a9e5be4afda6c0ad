import { SHELL_CHANNEL } from '../shared/wire/messages.ts';
import type { MainProcess } from './main-process.ts';

/** Whether the link offers what the page itself has made, a table or a picture, as a file. */
export function isDownload(link: HTMLAnchorElement): boolean {
  return link.hasAttribute('download') && (link.protocol === 'blob:' || link.protocol === 'data:');
}

/** The browser's own way would drop the file into a folder and draw its marks over the page. */
export async function saveDownload(main: MainProcess, link: HTMLAnchorElement): Promise<void> {
  // Asked for at once: the page gives the address back as soon as it has clicked.
  const response = await fetch(link.href);
  await main.call(`${SHELL_CHANNEL}save-download`, [link.download, new Uint8Array(await response.arrayBuffer())]);
}
