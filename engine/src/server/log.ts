/**
 * Writes where an error arose, without its message: that may quote a record. Only the messages of the
 * system and of the database speak of files and columns instead.
 */
export function logUnexpected(error: unknown): void {
  console.error(`[engine] unexpected failure: ${withoutValues(error)}`);
}

export function withoutValues(error: unknown): string {
  if (!(error instanceof Error)) return typeof error;
  const frames = (error.stack ?? '').split('\n').filter((line) => /^\s+at /.test(line));
  const isAboutFiles = 'syscall' in error || 'errcode' in error;
  return [isAboutFiles ? `${error.name}: ${error.message}` : error.name, ...frames].join('\n');
}
