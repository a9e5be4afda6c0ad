/*
 * Shows filled and empty rows as two segments of one bar, with the counts in words as both tooltip
 * and accessible name. The raw counts serve as flex-grow, so 30 filled and 10 empty rows split the
 * bar 3 to 1 without a percentage being worked out.
 */
import { useTranslation } from 'react-i18next';
import type { ColumnProfile } from '../../../shared/column-profile.ts';
import { useFormatters } from '../../providers/LocaleProvider.tsx';
import './QualityBar.css';

/** How many rows have a value in a column. */
export function QualityBar({ profile }: { profile: Pick<ColumnProfile, 'valid' | 'empty' | 'total'> }) {
  const { t } = useTranslation();
  const { formatNumber } = useFormatters();
  const { valid, empty, total } = profile;
  const filled = t('columnProfile.qualityBar.tooltip', { valid: formatNumber(valid), total: formatNumber(total) });
  // Starts from the raw count, which lets the translation choose singular or plural, and passes
  // the formatted one to be shown.
  const rest = empty > 0 ? t('columnProfile.qualityBar.emptySuffix', { count: empty, empty: formatNumber(empty) }) : '';
  // A segment with no rows is left out. A column without rows gives an empty bar that still has
  // its words.
  return (
    <div className="vr-quality" role="img" title={filled + rest} aria-label={filled + rest}>
      {valid > 0 && <i style={{ flexGrow: valid }} />}
      {empty > 0 && <i data-empty style={{ flexGrow: empty }} />}
    </div>
  );
}
