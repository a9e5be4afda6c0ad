import { dirname } from 'node:path';
import { messageOf } from '../shared/error-message.ts';
import { DataExportError } from './data-export-error.ts';
import { isFileProblem } from './file-reader/file-problem.ts';
import { t } from './i18n.ts';

const TEXTS: Readonly<Record<string, string>> = {
  ENOSPC: 'diskFull',
  EDQUOT: 'diskFull',
  EACCES: 'noAccess',
  EPERM: 'noAccess',
  EROFS: 'noAccess',
};

/** Analytics failures have nothing but a code for a message. */
const ANALYTICS_TEXTS = new Map([
  ['unsupported', 'profiles.export.unavailable.analytics-disabled'],
  ['not-ready', 'external.datasets.error.not-ready'],
  ['sql-failed', 'profiles.export.unavailable.query-failed'],
]);

/**
 * What went wrong, for the user: in place of the system's message when a file couldn't be written or read. That message
 * is all that threads pass on of such an error: `ENOSPC: no space left on device, open '/media/stick/people.csv'`.
 */
export function failureText(error: unknown): string {
  if (isFileProblem(error)) return t(`main.fileProblem.${error.cause.problem}`, error.cause.values);
  if (error instanceof DataExportError && error.code !== 'unknown') return t(`main.exportFailure.${error.code}`);
  const message = messageOf(error);
  const analyticsText = ANALYTICS_TEXTS.get(message);
  if (analyticsText) return t(analyticsText);
  const [, code = '', path] = /^(E[A-Z]+): [^']*(?:'([^']+)')?/.exec(message) ?? [];
  const text = TEXTS[code];
  if (text === 'diskFull') return t('main.fileFailure.diskFull');
  // Files are written beside the place that they get, so it is the folder that matters.
  return text && path ? t('main.fileFailure.noAccess', { folder: dirname(path) }) : message;
}
