import { useTranslation } from 'react-i18next';
import { formatAge } from '../lib/format-age.ts';
import { useTicker } from '../lib/use-ticker.ts';

const REREAD_MS = 30_000; // the age counts in minutes

/** How long ago a view was read, from a time in milliseconds; nothing before it was. */
export function RefreshedAge({ at }: { at: number | null }) {
  const { t } = useTranslation();
  const now = useTicker(REREAD_MS);
  if (at === null) return null;
  return t('exploration.entityMenu.lastRefreshed', { age: formatAge(t, now - at) });
}
