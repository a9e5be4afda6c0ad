import { useCallback } from 'react';
import { useTranslation } from 'react-i18next';
import { useFormatters } from './LocaleProvider.tsx';

export type CountText = (key: string, count: number, values?: Readonly<Record<string, string>>) => string;

/** Texts about a number, which chooses their plural form and stands in them as the page's language writes it. */
export function useCountText(): CountText {
  const { t } = useTranslation();
  const { formatNumber } = useFormatters();
  return useCallback(
    (key, count, values) => {
      const written = formatNumber(count);
      return t(key, { count, replace: { ...values, count: written, formatted: written, n: written } });
    },
    [t, formatNumber],
  );
}
