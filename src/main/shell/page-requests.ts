/*
 * Requests from the page arrive as a name with untyped arguments; `answer` coerces them and picks
 * the work: opening an address, looking up the paths of given files or saving a download. Any
 * other name goes on to the file dialogs. Saving asks the user for a place, writes there and keeps
 * that folder as the next starting point.
 */
import { dirname, extname, join } from 'node:path';
import { messageOf } from '../../shared/error-message.ts';
import { writeAtomic } from '../write-atomic.ts';
import { errorBox } from './error-box.ts';
import type { PageFileDialogs } from './file-dialogs/file-dialogs.ts';
import { downloadsFolder } from './file-dialogs/places.ts';

export interface PageRequestOptions {
  dialogs: PageFileDialogs;
  /** The path of one of the files that the page has been given. */
  filePath(request: number, index: number): Promise<string>;
  openExternal(address: string): Promise<void>;
  explain: ((error: unknown) => string) | undefined;
  log(message: string): void;
}

/** Answers what the shell's half in the page asks of this one. */
export class PageRequests {
  readonly #options: PageRequestOptions;
  #downloadFolder = downloadsFolder();

  constructor(options: PageRequestOptions) {
    this.#options = options;
  }

  async answer(request: string, args: unknown[]): Promise<unknown> {
    const { dialogs, openExternal } = this.#options;
    switch (request) {
      case 'open-link':
        return openExternal(String(args[0]));
      case 'file-paths':
        return this.#filePaths(Number(args[0]), Number(args[1]));
      case 'save-download':
        return this.#saveDownload(String(args[0]), args[1] as Uint8Array);
      default:
        return dialogs.answerPage(request, args);
    }
  }

  /**
   * A count of 3 asks for the indexes 0, 1 and 2 at once; the paths come back in that order, and
   * one failed lookup rejects the whole request.
   */
  #filePaths(request: number, count: number): Promise<string[]> {
    return Promise.all(Array.from({ length: count }, (_, index) => this.#options.filePath(request, index)));
  }

  /** What a page offers as a download is saved where the user says. */
  async #saveDownload(name: string, content: Uint8Array): Promise<void> {
    // `Report.PDF` gives `pdf` and a filter named `PDF`; a name without an extension gets no
    // filter.
    const extension = extname(name).slice(1).toLowerCase();
    const path = await this.#options.dialogs.save({
      startPath: join(this.#downloadFolder, name.replace(/[\\/:*?"<>|]/g, '-') || 'download'),
      filters: extension === '' ? [] : [{ name: extension.toUpperCase(), extensions: [extension] }],
    });
    if (!path) return;
    // Set before the write, so the folder is remembered even when writing fails.
    this.#downloadFolder = dirname(path);
    try {
      await writeAtomic(path, content);
    } catch (error) {
      // The error is not passed on: the page's request still resolves once the box has been shown.
      this.#options.log(`a download was not saved: ${error}`);
      await errorBox(path, (this.#options.explain ?? messageOf)(error));
    }
  }
}
