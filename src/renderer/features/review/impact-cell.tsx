import type { TFunction } from 'i18next';
import { useTranslation } from 'react-i18next';
import { formatNumber } from '../../../shared/format.ts';
import type { ReviewImpact } from '../../review/impact.ts';
import './impact-cell.css';

/** What a case does to its entity; nothing until that is known. */
export interface ImpactFacts {
  /** The records moved on: there is nothing left to decide. */
  readonly stale: boolean;
  readonly impact: ReviewImpact | null;
}

const MOST_BARS = 4;

/** What comes apart, or together, in words and as one bar for each part. */
export function ImpactCell({ facts }: { facts: ImpactFacts }) {
  const { t } = useTranslation();
  const { stale, impact } = facts;
  const head = impactHead(t, facts);
  if (stale) return <span className="vr-impact-stale">{head}</span>;
  if (!impact) return '—';
  const bars = impact.parts.slice(0, MOST_BARS);
  const sub = t(`review.impact.${impact.kind}Sub`);
  return (
    <span className="vr-impact" data-kind={impact.kind}>
      <span aria-hidden>
        {bars.map((size, at) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: a bar is its place
          <i key={at} style={{ width: `${(100 * size) / Math.max(...bars)}%` }} />
        ))}
      </span>
      <span>
        <b className="vr-cut" title={head}>
          {head}
        </b>
        <span className="vr-cut" title={sub}>
          {sub}
        </span>
      </span>
    </span>
  );
}

/** The first line of the cell, by which tables filter. */
export function impactHead(t: TFunction, { stale, impact }: ImpactFacts): string {
  if (stale) return t('review.table.nothingToDecide');
  if (!impact) return '';
  const { kind, parts } = impact;
  const counted = (key: string, count: number) =>
    t(`review.impact.${key}`, { count, replace: { count: formatNumber(count) } });
  const [a, b] = [parts[0] ?? 0, parts[1] ?? 0].map((size) => formatNumber(size));
  switch (kind) {
    case 'separate':
      return counted('separate', parts.length);
    case 'peel':
      return counted('peel', parts.at(-1) ?? 0);
    case 'join':
      return parts.length > 2 ? counted('joinMany', parts.length) : t('review.impact.join', { a, b });
    case 'split':
      return t('review.impact.split', { a, b });
    case 'none':
      return t('review.impact.none');
  }
}
