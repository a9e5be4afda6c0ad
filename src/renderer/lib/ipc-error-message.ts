/** What a failed bridge call says to the user: without the call's name, the error's class and the field it was about. */
export function ipcErrorMessage(error: unknown): string {
  const message = error instanceof Error ? error.message : String(error);
  return message
    .replace(/^Error invoking remote method '[^']*': /, '')
    .replace(/^\w*Error: /, '')
    .replace(/ \(path: [^)]*\)$/, '');
}
