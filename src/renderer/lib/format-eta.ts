import type { TFunction } from 'i18next';

/** How long a job will still take, rounded up to whole minutes or, below one, to seconds. */
export function formatEta(t: TFunction, seconds: number): string {
  return seconds >= 60
    ? t('batch.run.etaMin', { n: Math.ceil(seconds / 60) })
    : t('batch.run.etaSec', { n: Math.max(1, Math.ceil(seconds)) });
}
