/** What was thrown, in one line: not everything that libraries throw is an `Error`. */
export function messageOf(error: unknown): string {
  return error instanceof Error ? error.message : String(error);
}
