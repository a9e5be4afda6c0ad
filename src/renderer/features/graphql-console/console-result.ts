import { collectEntityIds } from './entity-ids.ts';

/** An answer as it is shown. */
export interface ConsoleResult {
  status: number;
  isError: boolean;
  ms: number;
  /** JSON, indented. */
  text: string;
  sizeKb: number;
  /** Null when the answer tells of none. */
  errors: { count: number; first: string } | null;
  entityIds: ReadonlySet<string>;
}

export function consoleResult(status: number, body: unknown, ms: number): ConsoleResult {
  const { data, errors } = (typeof body === 'object' && body !== null ? body : {}) as {
    data?: unknown;
    errors?: unknown;
  };
  const text = JSON.stringify(body, null, 2) ?? '';
  const list = Array.isArray(errors) ? errors : [errors];
  return {
    status,
    isError: Boolean(errors) || status === 0 || status >= 400,
    ms,
    text,
    sizeKb: byteLength(text) / 1024,
    errors: errors ? { count: list.length, first: messageIn(list[0]) } : null,
    entityIds: collectEntityIds(data),
  };
}

/** In UTF-8. Counted and not encoded, which takes the page a third of a second for 5 MB. */
function byteLength(text: string): number {
  let bytes = text.length;
  for (let at = 0; at < text.length; at++) {
    const unit = text.charCodeAt(at);
    // Characters beyond 16 bits are two units already, and four bytes.
    if (unit > 0x7f) bytes += unit < 0x800 || (unit >= 0xd800 && unit < 0xe000) ? 1 : 2;
  }
  return bytes;
}

function messageIn(error: unknown): string {
  const message = typeof error === 'object' && error !== null && 'message' in error ? error.message : error;
  return typeof message === 'string' ? message : '';
}

/** An answer that no server gave. */
export const failure = (message: string) => ({ errors: [{ message }] });
