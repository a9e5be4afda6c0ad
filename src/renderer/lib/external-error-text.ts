import type { TFunction } from 'i18next';
import type { ExternalErrorCode } from '../../shared/external-state.ts';

/** Why an engine that runs elsewhere can't be used. */
export function externalErrorText(t: TFunction, code: ExternalErrorCode = 'unknown'): string {
  return t([`external.error.${code}`, 'external.error.unknown']);
}
