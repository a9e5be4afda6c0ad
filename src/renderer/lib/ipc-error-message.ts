/** What a failed bridge call says to the user: without the call's name, the error's class and the field it was about. */
export function ipcErrorMessage(error: unknown): string {
  const message = error instanceof Error ? error.message : String(error);
  return message
    .replace(/^Error invoking remote method '[^']*': /, '')
    .replace(/^\w*Error: /, '')
    .replace(/ \(path: [^)]*\)$/, '');
}

/** The same for what an engine refused: without its code or the input field in front. */
export function engineErrorMessage(error: unknown): string {
  return ipcErrorMessage(error).replace(/^(?:vandrel\.\w+|input(?:\.\w+|\[\d+\])*): /, '');
}
