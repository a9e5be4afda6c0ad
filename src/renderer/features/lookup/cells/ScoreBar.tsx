/*
 * Draws a score as a filled and an empty part with the number in two decimals behind them. The bar
 * is clamped to 0 to 100, but tone and number take the score as it is: 1.3 fills the bar and reads
 * 1.30.
 */
import type { CSSProperties } from 'react';
import { TONE_COLOR } from '../../../components/rich-table/row-tone.ts';
import { useFormatters } from '../../../providers/LocaleProvider.tsx';
import './ScoreBar.css';
import './cells.css';
import { scoreTone } from './score-tone.ts';

const TWO_DECIMALS = { minimumFractionDigits: 2, maximumFractionDigits: 2 };

/** How well a hit matches what was searched for, from 0 to 1. */
export function ScoreBar({ score, greyscale = false }: { score: number | null | undefined; greyscale?: boolean }) {
  const { formatNumber } = useFormatters();
  if (score === null || score === undefined) return '—';
  // A part of 0 percent isn't drawn at all: 0.004 rounds to 0 and leaves only the empty part.
  const percent = Math.min(Math.max(Math.round(score * 100), 0), 100);
  return (
    <span
      className="vr-score"
      data-greyscale={greyscale || undefined}
      style={{ '--vr-tone': TONE_COLOR[scoreTone(score)] } as CSSProperties}
    >
      <span>
        {percent > 0 && <i data-reached style={{ flexGrow: percent }} />}
        {percent < 100 && <i style={{ flexGrow: 100 - percent }} />}
      </span>
      {formatNumber(score, TWO_DECIMALS)}
    </span>
  );
}
