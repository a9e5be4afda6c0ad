/*
 * Draws an UpSet plot as SVG: a bar for each intersection above a matrix with a row for each
 * dataset. upsetPlot works out the positions, and the components here place shapes by them. Rows
 * and columns meet in their y values, as a column's dots hold the y of each row that takes part. A
 * click, Enter or Space on a column reports its key, and the selection comes back as selectedKey.
 */
import type { KeyboardEvent } from 'react';
import { useTranslation } from 'react-i18next';
import type { UpsetIntersection, UpsetModel } from '../../../../../shared/dataset-overlap.ts';
import { ViewState } from '../../../../components/ui/ViewState.tsx';
import { useFormatters } from '../../../../providers/LocaleProvider.tsx';
import { regionLabel } from './region-label.ts';
import './UpsetChart.css';
import { UPSET, type UpsetColumn, type UpsetDataset, type UpsetPlot, type UpsetRow, upsetPlot } from './upset-plot.ts';

export interface UpsetChartProps {
  /** One row each, in this order. */
  datasets: readonly UpsetDataset[];
  /** The largest first. */
  intersections: readonly UpsetIntersection[];
  setSizes: UpsetModel['setSizes'];
  /**
   * Null for none; otherwise the key of the column drawn as pressed.
   */
  selectedKey: string | null;
  onIntersectionClick: (key: string) => void;
  /** How many intersections are drawn. */
  topN?: number;
}

/** How many entities have records in exactly which datasets; a click on a column selects them. */
export function UpsetChart(props: UpsetChartProps) {
  const { datasets, intersections, setSizes, selectedKey, onIntersectionClick, topN = 18 } = props;
  const { t } = useTranslation();
  const { formatNumber } = useFormatters();
  // Relies on the largest coming first: of 25 intersections the default draws 18 and leaves out
  // the 7 smallest.
  const drawn = intersections.slice(0, topN);
  // Has to come after the hooks above, which must run on each render.
  if (drawn.length === 0) return <ViewState kind="empty">{t('exploration.charts.overlap.noIntersections')}</ViewState>;

  const plot = upsetPlot(datasets, drawn, setSizes);
  const { width, height, matrix, columns, rows } = plot;
  // A row belongs to the column if its y is among the dots, so both must hold exactly the same
  // numbers. With rows A, B, C at 10, 30, 50, the dots 10 and 50 give A and C, in the order of the
  // rows.
  const lettersOf = ({ dots }: UpsetColumn) => rows.filter(({ y }) => dots.includes(y)).map(({ letter }) => letter);
  return (
    <div className="vr-upset">
      {/* biome-ignore lint/a11y/useSemanticElements: a drawing can't stand in a field set */}
      <svg
        width={width}
        height={height}
        viewBox={`0 0 ${width} ${height}`}
        role="group"
        aria-label={t('exploration.charts.overlap.upsetAriaLabel')}
      >
        <text className="vr-upset-caption" transform="rotate(-90 110 107)" x={110} y={107}>
          {t('exploration.charts.overlap.intersectionSize')}
        </text>
        {rows.map(({ dataset, y }, at) => (
          <rect
            key={dataset.batchId}
            className="vr-upset-band"
            data-zebra={at % 2 === 0 || undefined}
            y={y - UPSET.ROW_HEIGHT / 2}
            width={width}
            height={UPSET.ROW_HEIGHT}
          />
        ))}
        {columns.map((column) => (
          <Column
            key={column.intersection.key}
            column={column}
            bottom={matrix.bottom}
            label={`${regionLabel(lettersOf(column), t)}: ${formatNumber(column.intersection.count)}`}
            isSelected={column.intersection.key === selectedKey}
            onClick={() => onIntersectionClick(column.intersection.key)}
          />
        ))}
        <path className="vr-upset-baseline" d={`M${matrix.left} ${UPSET.BASELINE + 0.5}H${matrix.right}`} />
        <g className="vr-upset-matrix">
          {rows.map((row) => (
            <Row key={row.dataset.batchId} row={row} plot={plot} />
          ))}
          {columns.map((column) => (
            <Members
              key={column.intersection.key}
              column={column}
              isSelected={column.intersection.key === selectedKey}
            />
          ))}
        </g>
        <text className="vr-upset-caption" x={60} y={matrix.bottom + 18}>
          {t('exploration.charts.overlap.setSize')}
        </text>
      </svg>
    </div>
  );
}

interface ColumnProps {
  column: UpsetColumn;
  /**
   * Lower edge of the matrix, down to which the column's target reaches.
   */
  bottom: number;
  label: string;
  isSelected: boolean;
  onClick: () => void;
}

/**
 * The target rectangle runs from y 22 to the bottom of the matrix whatever the bar's height, so a
 * column with a tiny bar is as easy to hit as a tall one.
 */
function Column({ column, bottom, label, isSelected, onClick }: ColumnProps) {
  const { formatNumber } = useFormatters();
  const { intersection, left, x, barHeight } = column;
  // In SVG y grows downwards, so a higher bar starts at a smaller y. The count stands 6 above it.
  const top = UPSET.BASELINE - barHeight;
  // A group in SVG doesn't act on keys as a real button does, so Enter and Space are handled here.
  const onKeyDown = (event: KeyboardEvent) => {
    if (event.key !== 'Enter' && event.key !== ' ') return;
    // Keeps Space from scrolling the page as well.
    event.preventDefault();
    onClick();
  };
  return (
    // biome-ignore lint/a11y/useSemanticElements: a drawing has no buttons of its own
    <g
      className="vr-upset-column"
      role="button"
      tabIndex={0}
      aria-label={label}
      aria-pressed={isSelected}
      onClick={onClick}
      onKeyDown={onKeyDown}
    >
      <rect className="vr-upset-target" x={left} y={22} width={UPSET.COLUMN_WIDTH} height={bottom - 22} />
      <rect className="vr-upset-bar" x={left + 4} y={top} width={20} height={barHeight} rx={2} />
      <text x={x} y={top - 6}>
        {formatNumber(intersection.count)}
      </text>
    </g>
  );
}

/**
 * Counts the ellipsis: a name of 31 characters stays whole, one of 32 becomes its first 30 and the
 * ellipsis. The full name is in the title element.
 */
const LONGEST_NAME = 31;

/**
 * The size bar grows to the left from SIZES_END: a length of 50 starts at SIZES_END - 50, with its
 * number 6 further left. In the matrix the row draws only the empty dots, for columns it has no
 * part in; Members draws the filled ones.
 */
function Row({ row, plot }: { row: UpsetRow; plot: UpsetPlot }) {
  const { formatNumber } = useFormatters();
  const { dataset, letter, size, sizeLength, y } = row;
  // Left edge of the name area. The badge, centred at 10 with radius 9, takes up 1 to 19 of it,
  // and the name is placed at 22.
  const names = plot.matrix.right + 12;
  const { fileName } = dataset;
  return (
    <>
      <rect
        className="vr-upset-size"
        x={UPSET.SIZES_END - sizeLength}
        y={y - 6}
        width={sizeLength}
        height={12}
        rx={2}
      />
      <text className="vr-upset-size-text" x={UPSET.SIZES_END - sizeLength - 6} y={y + 4}>
        {formatNumber(size)}
      </text>
      {plot.columns
        .filter(({ dots }) => !dots.includes(y))
        .map(({ intersection, x }) => (
          <circle key={intersection.key} className="vr-upset-off" cx={x} cy={y} r={3.5} />
        ))}
      <text className="vr-upset-name" x={names + 22} y={y + 4}>
        <title>{fileName}</title>
        {fileName.length > LONGEST_NAME ? `${fileName.slice(0, LONGEST_NAME - 1)}…` : fileName}
      </text>
      <circle className="vr-upset-badge" cx={names + 10} cy={y} r={9} />
      <text className="vr-upset-letter" x={names + 10} y={y + 3.5}>
        {letter}
      </text>
    </>
  );
}

/**
 * The line goes from the first dot to the last, so the dots have to be in order of y: 10, 30, 50
 * joins all three, while 30, 10, 50 would leave out the top one. A single dot needs no line. Drawn
 * after the rows, so the line lies over the empty dots it passes.
 */
function Members({ column: { dots, x }, isSelected }: { column: UpsetColumn; isSelected: boolean }) {
  return (
    <g className="vr-upset-members" data-selected={isSelected || undefined}>
      {dots.length > 1 && <path d={`M${x} ${dots[0]}V${dots.at(-1)}`} />}
      {dots.map((y) => (
        <circle key={y} cx={x} cy={y} r={5.5} />
      ))}
    </g>
  );
}
