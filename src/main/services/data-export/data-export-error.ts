/*
 * Defines the error that carries a code beside its text, so that callers can branch on `code` and
 * still show `message`.
 */
import type { DataExportErrorCode } from '../../../shared/data-export.ts';

/**
 * `Exclude` keeps the table complete: a new code without a text here fails to compile.
 */
const MESSAGES: Readonly<Record<Exclude<DataExportErrorCode, 'unknown'>, string>> = {
  'already-running': 'Another export is already running. Wait for it, or cancel it first.',
  unmanaged: 'This is a deployment you run yourself, so there is no API that could list all of its data.',
  'not-connected': 'This instance is not the one the Amblet is connected to. Activate it first.',
  'connection-lost': 'The connection to this instance was lost while exporting.',
  canceled: 'The export was canceled.',
};

export class DataExportError extends Error {
  override readonly name = 'DataExportError';
  readonly code: DataExportErrorCode;

  /** Only an unknown failure needs a message of its own. */
  constructor(...[code, message]: [keyof typeof MESSAGES] | [code: 'unknown', message: string]) {
    // A known code comes alone, so `message` is undefined and the table supplies the text.
    // 'unknown' has no entry there, which is why the signature demands a message with it.
    super(message ?? MESSAGES[code as keyof typeof MESSAGES]);
    this.code = code;
  }
}
