/*
 * Draws a column profile's chart in one of three forms, chosen by its kind: a sentence when the
 * values are all different, bars over an axis for a histogram, or rows for the top values. A
 * histogram bar gets its bucket and words from barOf, while a row hands on its own bucket. Either
 * goes to onPick, and nothing is kept here: the resulting filter comes back through pinned, and
 * isPinned decides which bars it marks.
 */
import type { CSSProperties } from 'react';
import { useTranslation } from 'react-i18next';
import {
  type FilterChip,
  type HistogramChart,
  type ProfileBucket,
  type ProfileChart,
  type TopChart,
  withinNumChip,
} from '../../../shared/column-profile.ts';
import { useFormatters } from '../../providers/LocaleProvider.tsx';
import './DistributionChart.css';
import { barOf } from './chart-bar.ts';

export interface DistributionChartProps {
  chart: ProfileChart;
  /** Without it no bar can be picked. */
  onPick?: ((bucket: ProfileBucket) => void) | undefined;
  /** The filter that keeps the column to values: their bars are marked. */
  pinned?: FilterChip | undefined;
}

/** How the values of a column are distributed. A bar that is picked filters the table by what it stands for. */
export function DistributionChart(props: DistributionChartProps) {
  const { chart } = props;
  switch (chart.kind) {
    case 'uniform':
      return <AllUnique caption={chart.caption} />;
    case 'histogram':
      return <Histogram {...props} chart={chart} />;
    case 'topN':
      return <TopValues {...props} chart={chart} />;
  }
}

/** The profile has its words in English, wherever it was made. */
const countIn = (words: string) => /\d+/.exec(words)?.[0];

/**
 * The caption serves only as the source of the number: countIn takes its first run of digits, and
 * the sentence around it comes from the translations.
 */
function AllUnique({ caption }: { caption: string }) {
  const { t } = useTranslation();
  return (
    <div className="vr-distribution">
      <div className="vr-distribution-strip" />
      {t('columnProfile.distribution.allUnique', { n: countIn(caption) })}
    </div>
  );
}

function Histogram({ chart, onPick, pinned }: DistributionChartProps & { chart: HistogramChart }) {
  const { t } = useTranslation();
  const { formatNumber, locale } = useFormatters();
  // The 1 keeps the division below defined: without it, no bars would give -Infinity and nothing
  // but empty bars would give 0 / 0.
  const most = Math.max(1, ...chart.data.map(({ n }) => n));
  return (
    <div className="vr-distribution">
      <div className="vr-distribution-bars">
        {chart.data.map(({ key, n }, index) => {
          // Undefined for a number chart without bounds, whose bars then stand for no range.
          const bar = barOf(chart, index, locale);
          const style = { '--share': n / most } as CSSProperties;
          // An empty bar is still drawn, as a span, so that the others keep their place along the
          // axis. Its tooltip is the bare count instead of an offer to filter.
          if (!onPick || n === 0 || !bar) return <span key={key} title={formatNumber(n)} style={style} />;
          const label = t('columnProfile.distribution.filterTo', { value: bar.words });
          // False is turned into undefined for data-pinned, because React would write
          // data-pinned="false" and a selector for the bare attribute would still match.
          return (
            <button
              key={key}
              type="button"
              title={label}
              aria-label={label}
              data-pinned={isPinned(bar.bucket, pinned) || undefined}
              style={style}
              onClick={() => onPick(bar.bucket)}
            />
          );
        })}
      </div>
      <div className="vr-distribution-axis">
        {chart.axis.map((text, end) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: the two ends stay where they are
          <span key={end}>{chart.numeric ? text : shownDateKey(text, locale)}</span>
        ))}
      </div>
    </div>
  );
}

/** Decades are kept as "193". */
function shownDateKey(key: string, locale: string): string {
  // Three characters mean a decade: "193" becomes "1930s", or "1930er" in German. Longer keys such
  // as "2020-03" stay as they are.
  return key.length === 3 ? `${key}0${locale === 'de' ? 'er' : 's'}` : key;
}

function TopValues({ chart, onPick, pinned }: DistributionChartProps & { chart: TopChart }) {
  const { t } = useTranslation();
  // The summing row counts as 0 here, so a large remainder doesn't flatten the bars. With counts 5
  // and 3 and a remainder of 90, the shares are 1 and 0.6.
  const most = Math.max(1, ...chart.data.map(({ n, other }) => (other ? 0 : n)));
  return (
    <div className="vr-distribution">
      {chart.data.map((bucket) => {
        const { label, n, other } = bucket;
        // The remainder stands for no single value, so it gets neither a bar nor a click. Its
        // label is English like the caption above, so just the number is taken from it.
        if (other) {
          const words = t('columnProfile.distribution.others', { n: countIn(label) });
          return (
            <div key="" className="vr-distribution-value" data-other>
              <span className="vr-cut" title={words}>
                {words}
              </span>
              <span>{n}</span>
            </div>
          );
        }
        const content = (
          <>
            <span className="vr-cut">{label}</span>
            <i style={{ '--share': n / most } as CSSProperties} />
            <span>{n}</span>
          </>
        );
        if (!onPick) {
          return (
            <div key={label} className="vr-distribution-value" title={label}>
              {content}
            </div>
          );
        }
        return (
          <button
            key={label}
            type="button"
            className="vr-distribution-value"
            title={t('columnProfile.distribution.filterTo', { value: label })}
            data-pinned={isPinned(bucket, pinned) || undefined}
            onClick={() => onPick(bucket)}
          >
            {content}
          </button>
        );
      })}
    </div>
  );
}

/**
 * A bucket without a match mode is compared as 'eq', and so is a chip without one.
 */
function isPinned({ fval = '', match = 'eq' }: ProfileBucket, pinned: FilterChip | undefined): boolean {
  // The modes must agree: the same text means something else as a date prefix than as an exact
  // value.
  if (pinned?.op !== '=' || (pinned.match ?? 'eq') !== match) return false;
  // The bucket's value is a number or a range in text such as "0..10", so comparing strings would
  // not tell whether the chip covers it.
  if (match === 'num') return withinNumChip(pinned, [fval]);
  // A chip for "2020" marks the bar "2020-03", but a chip for "2020-03" doesn't mark a bar "2020":
  // the chip may be wider than the bar, not narrower.
  return pinned.values.some((value) => (match === 'dateprefix' ? fval.startsWith(value) : fval === value));
}
