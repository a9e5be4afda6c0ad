import { Check, Minus, X } from 'lucide-react';
import { type CSSProperties, Fragment } from 'react';
import { useTranslation } from 'react-i18next';
import type { HistoryRow } from './history-rows.ts';
import './HistoryCells.css';

type Verdict = HistoryRow['keep'];

/** The same for the mark of a verdict and the rail of its row. */
export function verdictColor(keep: Verdict): string {
  if (keep === null) return 'var(--vr-fg-subtle)';
  return keep ? 'var(--vr-success)' : 'var(--vr-red-hex)';
}

export function VerdictCell({ keep, text }: { keep: Verdict; text: string }) {
  const Icon = keep === null ? Minus : keep ? Check : X;
  return (
    <span className="vr-history-verdict" style={{ '--vr-tone': verdictColor(keep) } as CSSProperties}>
      <Icon aria-hidden />
      {text}
    </span>
  );
}

/** The two records on one line, which is cut once, at its end. */
export function RecordsCell({
  row: { a, b },
  labelOf,
}: {
  row: HistoryRow;
  labelOf: (recordId: string) => string | undefined;
}) {
  if (a === '' && b === '') return '—';
  return [a, b].map((id, side) => (
    // biome-ignore lint/suspicious/noArrayIndexKey: a record is its side
    <Fragment key={side}>
      {side > 0 && ' ↔ '}
      <RecordCell id={id} label={labelOf(id)} />
    </Fragment>
  ));
}

const ID_LENGTH = 8;

/** The id leads: two records of one person often say the same. */
function RecordCell({ id, label }: { id: string; label: string | undefined }) {
  const { t } = useTranslation();
  return (
    <span className="vr-history-record">
      <span className="vr-history-record-id" title={id}>
        {id.slice(0, ID_LENGTH)}
      </span>{' '}
      {label ?? <span className="vr-history-elsewhere">{t('review.history.recordElsewhere')}</span>}
    </span>
  );
}
