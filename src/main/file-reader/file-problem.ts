import en from '../../shared/i18n/en.json' with { type: 'json' };
import { isObject } from '../../shared/is-object.ts';

type Problem = keyof typeof en.main.fileProblem;
type Values = { readonly [name: string]: string | number };

/** Something is wrong with the user's file. The message is the English one, as the log has it. */
export class FileProblem extends Error {
  override readonly name = 'FileProblem';
  /** All that threads pass on of an error besides its message. */
  declare readonly cause: { problem: Problem; values: Values };

  constructor(problem: Problem, values: Values = {}) {
    const message = en.main.fileProblem[problem].replace(/\{\{(\w+)\}\}/g, (_, name) => String(values[name]));
    super(message, { cause: { problem, values } });
  }
}

/** Whether an error was one, on whichever thread. */
export const isFileProblem = (error: unknown): error is FileProblem =>
  error instanceof Error && isObject(error.cause) && 'problem' in error.cause;
