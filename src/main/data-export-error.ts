/*
 * Describes why a data export ended early: a code for the program, a text for the user and the
 * files finished until then.
 */
import type { DataExportErrorCode } from '../shared/data-export.ts';

/**
 * Typed by the code, so a new code without a text here doesn't compile.
 */
const MESSAGES: Readonly<Record<DataExportErrorCode, string>> = {
  'already-running': 'Another export is already running. Wait for it, or cancel it first.',
  unmanaged: 'This is a deployment you run yourself, so there is no API that could list all of its data.',
  'not-connected': 'This instance is not the one the Amblet is connected to. Activate it first.',
  'connection-lost': 'The connection to this instance was lost while exporting.',
  canceled: 'The export was canceled.',
  unknown: 'The export failed.',
};

export class DataExportError extends Error {
  override readonly name = 'DataExportError';
  readonly code: DataExportErrorCode;
  /** The paths of the files that were finished before. */
  readonly files: readonly string[];

  /**
   * `new DataExportError('canceled')` takes its text from the table and has no files. `files` is
   * taken out of the options, and the rest, such as `cause`, goes to `Error`.
   */
  constructor(
    code: DataExportErrorCode,
    message = MESSAGES[code],
    { files = [], ...options }: ErrorOptions & { files?: readonly string[] } = {},
  ) {
    super(message, options);
    this.code = code;
    this.files = files;
  }
}
