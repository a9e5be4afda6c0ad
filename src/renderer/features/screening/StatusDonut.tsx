/*
 * Draws a run's row counts as a ring with the number of matched rows in its middle, and a legend
 * of buttons. Ring and legend are both worked out from the same counts, and a click in either
 * hands the status to onPick. The component keeps no state, so what a pick does is up to the
 * caller.
 */
import type { CSSProperties } from 'react';
import { useTranslation } from 'react-i18next';
import type { BatchSearchRowCounts } from '../../../shared/batch-search.ts';
import type { BatchSearchRowStatus } from '../../../shared/ipc-contracts/screening.ts';
import { useFormatters } from '../../providers/LocaleProvider.tsx';
import './StatusDonut.css';
import { listedStatuses, statusCount, statusSlices } from './status-slices.ts';
import { STATUS_LOOK, statusLabel } from './vocabulary.ts';

export interface StatusDonutProps {
  counts: BatchSearchRowCounts;
  /** Under the number of matched rows: of how many. */
  note: string;
  onPick: (status: BatchSearchRowStatus) => void;
}

/** What became of the rows. Each status can be picked, in the ring and in its legend. */
export function StatusDonut({ counts, note, onPick }: StatusDonutProps) {
  const { t } = useTranslation();
  const { formatNumber } = useFormatters();
  // With no slices a plain circle of radius 108 stands in for the ring. The hole of radius 63 has
  // to stay the last element, as SVG paints later elements over earlier ones.
  const slices = statusSlices(counts);
  const nameOf = (status: BatchSearchRowStatus) =>
    `${statusLabel(status, t)} · ${formatNumber(statusCount(counts, status))}`;
  return (
    <div className="vr-donut">
      <div className="vr-donut-ring">
        <svg viewBox="0 0 240 240" role="img" aria-label={t('batchSearch.chart.donutAriaLabel')}>
          {slices.length === 0 && <circle cx="120" cy="120" r="108" />}
          {slices.map(({ status, path }) => (
            // biome-ignore lint/a11y/noStaticElementInteractions: the buttons of the legend do the same
            <path key={status} d={path} {...lookOf(status)} onClick={() => onPick(status)}>
              <title>{nameOf(status)}</title>
            </path>
          ))}
          <circle className="vr-donut-hole" cx="120" cy="120" r="63" />
        </svg>
        <p>
          <b>{formatNumber(counts.matched)}</b>
          <em>{statusLabel('matched', t)}</em>
          <span>{note}</span>
        </p>
      </div>
      <div className="vr-donut-legend">
        {listedStatuses(counts).map((status) => (
          <button
            key={status}
            type="button"
            title={t('batchSearch.chart.filterStatus', { status: statusLabel(status, t) })}
            {...lookOf(status)}
            onClick={() => onPick(status)}
          >
            {nameOf(status)}
          </button>
        ))}
      </div>
    </div>
  );
}

/**
 * Gives a slice and its legend button the same tone. The cast is needed because CSSProperties has
 * no custom properties. A false isDashed becomes undefined so that React leaves the attribute out;
 * it would write false as the text "false", which a selector for the bare attribute still matches.
 */
function lookOf(status: BatchSearchRowStatus) {
  const { chartColor, isDashed } = STATUS_LOOK[status];
  return { style: { '--vr-tone': chartColor } as CSSProperties, 'data-dashed': isDashed || undefined };
}
