import type { TFunction } from 'i18next';

/** How long ago something was, in its largest whole unit. */
export function formatAge(t: TFunction, ageMs: number): string {
  const minutes = Math.floor(ageMs / 60_000);
  if (minutes < 1) return t('review.age.justNow');
  if (minutes < 60) return t('review.age.minutes', { count: minutes });
  const hours = Math.floor(minutes / 60);
  return hours < 24 ? t('review.age.hours', { count: hours }) : t('review.age.days', { count: Math.floor(hours / 24) });
}
