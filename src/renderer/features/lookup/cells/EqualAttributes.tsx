import { useTranslation } from 'react-i18next';
import type { BasisEntry } from './attribute-basis.ts';
import './EqualAttributes.css';

/** One chip for each field that was compared, lit where both sides hold the same value. */
export function EqualAttributes({
  basis,
  shared,
  summaryKey = 'exploration.related.sharedSummary',
}: {
  basis: readonly BasisEntry[];
  shared: ReadonlySet<string>;
  summaryKey?: string | undefined;
}) {
  const { t } = useTranslation();
  if (basis.length === 0) return '—';
  const count = basis.filter(({ id }) => shared.has(id)).length;
  return (
    <span className="vr-equal-attributes" title={t(summaryKey, { count, total: basis.length })}>
      {basis.map(({ id, label, abbr }) => (
        <span key={id} title={label} data-shared={shared.has(id) || undefined}>
          {abbr}
        </span>
      ))}
    </span>
  );
}
