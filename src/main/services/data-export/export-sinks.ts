import { type FileHandle, mkdir, open, rm } from 'node:fs/promises';
import { join } from 'node:path';
import { exportPartName } from '../../../shared/export-filenames.ts';
import { DataExportError } from '../../data-export-error.ts';
import { moveOnto } from '../../write-atomic.ts';

/** Takes the lines of an export. */
export interface ExportSink {
  /** The paths of the files that are finished. */
  readonly files: readonly string[];
  /** The path that the file being written will have. */
  readonly currentFile: string | null;
  begin(header: string | null): Promise<void>;
  writeLine(line: string): Promise<void>;
  finish(): Promise<void>;
  /** Leaves nothing behind but the files that are finished. */
  abort(): Promise<void>;
}

/** So many characters are written at once. */
const PIECE_LENGTH = 100_000;

/** Writes one file, or one for so many records. Each has its name when it is complete. */
export class FilePartSink implements ExportSink {
  readonly files: string[] = [];
  currentFile: string | null = null;
  readonly #folder: string;
  readonly #baseName: string;
  readonly #recordsPerFile: number | null;
  #file: FileHandle | undefined;
  #header: string | null = null;
  #text = '';
  #records = 0;

  constructor(folder: string, baseName: string, recordsPerFile: number | null) {
    this.#folder = folder;
    this.#baseName = baseName;
    this.#recordsPerFile = recordsPerFile;
  }

  async begin(header: string | null): Promise<void> {
    this.#header = header;
    await mkdir(this.#folder, { recursive: true });
    await this.#openFile();
  }

  async writeLine(line: string): Promise<void> {
    if (this.#records === this.#recordsPerFile) {
      await this.finish();
      await this.#openFile();
    }
    this.#text += `${line}\n`;
    this.#records++;
    if (this.#text.length >= PIECE_LENGTH) await this.#flush();
  }

  async finish(): Promise<void> {
    await this.#flush();
    const path = this.currentFile!;
    await this.#file!.close();
    this.#file = undefined;
    await moveOnto(`${path}.part`, path);
    this.files.push(path);
    this.currentFile = null;
  }

  async abort(): Promise<void> {
    await this.#file?.close().catch(() => {});
    this.#file = undefined;
    if (this.currentFile) await rm(`${this.currentFile}.part`, { force: true }).catch(() => {});
    this.currentFile = null;
  }

  async #openFile(): Promise<void> {
    const name = this.#recordsPerFile === null ? this.#baseName : exportPartName(this.#baseName, this.files.length + 1);
    this.currentFile = join(this.#folder, name);
    this.#file = await open(`${this.currentFile}.part`, 'w');
    this.#text = this.#header === null ? '' : `${this.#header}\n`;
    this.#records = 0;
  }

  async #flush(): Promise<void> {
    if (!this.#file) throw new Error('Export sink is not open.');
    const text = this.#text;
    this.#text = '';
    await this.#file.writeFile(text);
  }
}

const MAX_TEXT_LENGTH = 50 * 1024 * 1024;

/** A longer text would hold up whoever gets it, and the program that hands it over. */
export function requireInlineLength(length: number): void {
  if (length <= MAX_TEXT_LENGTH) return;
  throw new DataExportError(
    'unknown',
    'This export is larger than 50 MB. Pass savePath to write it to disk instead of returning it inline.',
  );
}

/** Keeps the lines, for callers that want the text itself. */
export class StringSink implements ExportSink {
  readonly files: readonly string[] = [];
  readonly currentFile = null;
  readonly #lines: string[] = [];
  #length = 0;

  async begin(header: string | null): Promise<void> {
    if (header !== null) await this.writeLine(header);
  }

  async writeLine(line: string): Promise<void> {
    this.#length += line.length + 1;
    requireInlineLength(this.#length);
    this.#lines.push(line);
  }

  async finish(): Promise<void> {}

  async abort(): Promise<void> {}

  text(): string {
    return this.#lines.join('\n');
  }
}
