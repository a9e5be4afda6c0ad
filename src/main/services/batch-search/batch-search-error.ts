/*
 * An error for batch searches whose code lets callers tell the cases apart without reading the
 * text, along with the issues that blocked a file.
 */
import type { BatchSearchIssue } from '../../../shared/batch-search-preflight.ts';

const MESSAGES = {
  'already-running': 'A batch search is already running. Wait for it, or cancel it first.',
  blocked: 'The batch search cannot start with this file and mapping.',
};

export class BatchSearchError extends Error {
  override readonly name = 'BatchSearchError';
  readonly code: 'already-running' | 'blocked' | 'unknown-run';
  /** What keeps the file from being searched. */
  readonly issues: readonly BatchSearchIssue[];

  constructor(code: keyof typeof MESSAGES | 'unknown-run', message?: string, issues: readonly BatchSearchIssue[] = []) {
    // `unknown-run` has no entry in MESSAGES, so it needs a message of its own, as `unknownRun`
    // gives it.
    super(message ?? MESSAGES[code as keyof typeof MESSAGES]);
    this.code = code;
    this.issues = issues;
  }

  static unknownRun(runId: string): BatchSearchError {
    return new BatchSearchError('unknown-run', `No batch search result "${runId}" is held any more. Run it again.`);
  }
}
