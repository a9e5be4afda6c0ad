import { homedir } from 'node:os';
import { basename, dirname, isAbsolute } from 'node:path';
import type { FileDialogRequest, FileFilter } from '../../../shared/wire/file-dialog.ts';
import { isFolder } from '../../is-folder.ts';
import { DisconnectedError } from '../devtools-connection.ts';
import { folders } from './folders.ts';
import { places } from './places.ts';

interface DialogOptions {
  title?: string;
  /** The folder to start in, or the proposed file in it; a bare name proposes it for the home folder. */
  startPath?: string;
}

/** Each resolves with full paths, or with null when the user has cancelled. */
export interface FileDialogs {
  open(options: DialogOptions & { filters?: FileFilter[]; multiple?: boolean }): Promise<string[] | null>;
  folder(options: DialogOptions): Promise<string | null>;
  /** Has asked before it gives the path of a file that exists. */
  save(options: DialogOptions & { filters?: FileFilter[] }): Promise<string | null>;
}

/** The folder to open and the name to propose, also when the path leads to a folder that is gone. */
async function startOf(path: string): Promise<{ folder: string; name: string }> {
  if (!isAbsolute(path)) return { folder: homedir(), name: basename(path) };
  if (await isFolder(path)) return { folder: path, name: '' };
  let folder = dirname(path);
  while (!(await isFolder(folder)) && dirname(folder) !== folder) folder = dirname(folder);
  return { folder, name: basename(path) };
}

/** Shows file dialogs in the window's page, which sees the folders through `answerPage`, and only while one is open. */
export class PageFileDialogs implements FileDialogs {
  readonly #ask: (request: FileDialogRequest) => Promise<unknown>;
  readonly #language: () => 'en' | 'de';
  #last: Promise<unknown> = Promise.resolve();
  #isOpen = false;

  constructor(ask: (request: FileDialogRequest) => Promise<unknown>, language: () => 'en' | 'de') {
    this.#ask = ask;
    this.#language = language;
  }

  open(options: Parameters<FileDialogs['open']>[0]): Promise<string[] | null> {
    return this.#show('open', options);
  }

  async folder(options: DialogOptions): Promise<string | null> {
    return (await this.#show('folder', options))?.[0] ?? null;
  }

  async save(options: Parameters<FileDialogs['save']>[0]): Promise<string | null> {
    return (await this.#show('save', options))?.[0] ?? null;
  }

  async answerPage(question: string, args: unknown[]): Promise<unknown> {
    if (!this.#isOpen) throw new Error('No file dialog is open.');
    const [first, second] = args.map(String) as [string, string];
    switch (question) {
      case 'list-folder':
        return folders.list(first);
      case 'find-path':
        return folders.find(first, second);
      case 'create-folder':
        return folders.create(first, second);
      default:
        throw new Error(`Nothing answers "${question}".`);
    }
  }

  /** One after the other: a second dialog would cover the first. */
  #show(
    kind: FileDialogRequest['kind'],
    options: DialogOptions & { filters?: FileFilter[]; multiple?: boolean },
  ): Promise<string[] | null> {
    const { title, startPath = homedir(), filters = [], multiple = false } = options;
    const shown = this.#last.then(async () => {
      const request = { kind, title, filters, multiple, language: this.#language(), places: await places() };
      this.#isOpen = true;
      try {
        return (await this.#ask({ ...request, ...(await startOf(startPath)) })) as string[] | null;
      } catch (error) {
        // A page that is loaded again, or closed, takes its dialog with it.
        if (error instanceof DisconnectedError) return null;
        throw error;
      } finally {
        this.#isOpen = false;
      }
    });
    this.#last = shown.catch(() => {});
    return shown;
  }
}
