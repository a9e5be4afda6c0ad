/*
 * Draws an entity's records against each other as one SVG grid. The model orders the records and
 * lists the linked cells of each row, and the geometry derives the sizes from their number. A
 * pointer position becomes a row and a column, which give the tip and, together with the hovered
 * record, the lit rows and columns. The whole set of cells is drawn in a memoized layer that fades
 * while something is lit, and the lit cells are drawn again on top.
 */
import { memo, useMemo, useRef } from 'react';
import { useTranslation } from 'react-i18next';
import { clamp } from '../../../../shared/clamp.ts';
import { DiagramFooter } from '../../../components/diagram-card/DiagramFooter.tsx';
import { useWorkspaceTab } from '../../../lib/workspace-tab.ts';
import { useFormatters } from '../../../providers/LocaleProvider.tsx';
import { useReportMatrixOnScreen } from '../../easter-egg/matrix-store.ts';
import type { DiagramInput } from '../diagram-input.ts';
import { DiagramSvg } from '../drawing/DiagramSvg.tsx';
import { textGrowth } from '../drawing/fit-text.ts';
import { GroupingPicker, useAttributeNoun } from '../drawing/GroupingPicker.tsx';
import { pointerPlace } from '../drawing/pointer-place.ts';
import { useDrawnWidth } from '../drawing/use-drawn-width.ts';
import { MatchExplainerToggle } from '../MatchExplainer/MatchExplainerToggle.tsx';
import { useHoveredRecord } from '../pointer/record-events.ts';
import { useGroupAnswer } from '../pointer/use-group-answer.ts';
import { usePointer } from '../pointer/use-pointer.ts';
import { useRecordAnswers } from '../pointer/use-record-answers.ts';
import type { RecordBlock } from '../records/ranked-groups.ts';
import './MatchMatrix.css';
import { MatrixBlock } from './MatrixBlock.tsx';
import { MatrixLegend } from './MatrixLegend.tsx';
import { CELL, cellsPath, matrixGeometry, TOP, WIDTH } from './matrix-geometry.ts';
import { buildMatchMatrixModel, countAt, type MatchMatrixModel } from './matrix-model.ts';

/** What lies under the pointer. */
type Mark = { row: number; column: number } | { group: RecordBlock };

/** Below it, names and scale of a large matrix are too small to read: the legend and the tip name the groups. */
const LEAST_READABLE_SCALE = 0.6;
/** In px: in a narrower drawing, the buttons would lie on the scale. */
const LEAST_BELOW_TOOLS = 900;

/** Every record against every other: the more rules link two of them, the darker their cell. */
export function MatchMatrix({ entity, config, grouping }: DiagramInput) {
  const { t } = useTranslation();
  // Outside a workspace tab there is no such value, and the matrix counts as on screen.
  useReportMatrixOnScreen(useWorkspaceTab()?.active ?? true);
  const { formatNumber } = useFormatters();
  const attribute = useAttributeNoun(grouping);
  const unknownLabel = t('exploration.charts.common.unknownValue');
  const { value: groupBy } = grouping;
  // Its identity matters beyond the cost of building it: AllCells draws anew whenever it gets
  // another model.
  const model = useMemo(
    () => buildMatchMatrixModel(entity, groupBy, config, unknownLabel),
    [entity, groupBy, config, unknownLabel],
  );
  const { records, blocks } = model;
  const { width, height, left, side } = matrixGeometry(records.length);
  const svgRef = useRef<SVGSVGElement>(null);
  const drawnWidth = useDrawnWidth(svgRef);
  // A matrix 2000 wide that is drawn at 1000 has a scale of 0.5 and loses its names and scale. The
  // standard width and a drawn width of 0 count as readable.
  const isReadable = width === WIDTH || drawnWidth === 0 || drawnWidth / width >= LEAST_READABLE_SCALE;

  const { record, pair } = useRecordAnswers(entity.id);
  const group = useGroupAnswer({ entity, config, grouping });
  const { mark, tip, area, on } = usePointer<Mark>({
    entityId: entity.id,
    layout: model,
    find(event) {
      const { x, y } = pointerPlace(event, event.currentTarget);
      // On the far edge the division gives one place too many: with 20 records, a distance of 20
      // cells yields 20, which is held at 19. Without this, answer() would read a record that
      // isn't there.
      const placeOf = (distance: number) => clamp(Math.floor(distance / CELL), 0, records.length - 1);
      return { row: placeOf(y - TOP), column: placeOf(x - left) };
    },
    answer(mark) {
      if ('group' in mark) return group(mark.group);
      const [a, b] = [records[mark.row]!.id, records[mark.column]!.id];
      // On the diagonal a record meets itself, so it is answered as a single record and not as a
      // pair.
      if (a === b) return { ...record(a), tip: t('exploration.charts.matrix.cellSelf', { id: a }) };
      const edges = t('exploration.charts.common.matchEdges', { count: countAt(model, mark.row, mark.column) });
      return { ...pair(a, b), tip: t('exploration.charts.matrix.cellPair', { a, b, edges }) };
    },
  });
  // A group's mark has no row, so pointing at a group lights no cells.
  const cell = mark && 'row' in mark ? mark : null;
  const hoveredId = useHoveredRecord(entity.id);
  // An id that isn't among the records gives -1 too, and is treated like no hovered record.
  const hovered = hoveredId === null ? -1 : records.findIndex(({ id }) => id === hoveredId);
  // A cell lights its row and its column, a hovered record the row and the column of its own
  // place: cell 2, 5 with record 7 gives rows 2, 7 and columns 5, 7. Both lists are filled or
  // empty together, which lets the code below test the rows alone.
  const lit = {
    rows: [...(cell ? [cell.row] : []), ...(hovered < 0 ? [] : [hovered])],
    columns: [...(cell ? [cell.column] : []), ...(hovered < 0 ? [] : [hovered])],
  };

  // The order of the children is their stacking: bands under the cells, lit cells over the faded
  // ones, and the hit area over them all so that it receives the pointer. The group blocks come
  // after it and can take the pointer for themselves.
  return (
    <>
      <DiagramSvg
        ref={svgRef}
        width={width}
        height={height}
        label={t('exploration.charts.matrix.ariaLabel', { id: entity.id })}
        tip={tip}
        beside={width > WIDTH || (drawnWidth > 0 && drawnWidth < LEAST_BELOW_TOOLS)}
        tools={
          <>
            <GroupingPicker surface="matrix" grouping={grouping} />
            <MatchExplainerToggle />
          </>
        }
      >
        <rect className="vr-matrix-frame" x={left} y={TOP} width={side} height={side} stroke="var(--vr-border-soft)" />
        <Bands {...lit} left={left} side={side} />
        <g className="vr-matrix-cells" data-faded={lit.rows.length > 0 || undefined}>
          <AllCells model={model} />
        </g>
        <LitCells model={model} {...lit} />
        <rect {...area} className="vr-diagram-hit" x={left} y={TOP} width={side} height={side} />
        {blocks.map((block) => (
          <MatrixBlock
            key={block.id}
            block={block}
            left={left}
            growth={textGrowth(drawnWidth)}
            hasNames={isReadable}
            on={on}
          />
        ))}
        {isReadable && <MatrixLegend records={records.length} maxCount={model.maxCount} />}
      </DiagramSvg>
      <DiagramFooter
        description={t('exploration.charts.matrix.footer', { n: formatNumber(records.length), group: attribute })}
        legend={blocks.map(({ label, color }) => ({ label, color }))}
      />
    </>
  );
}

/** Shades the highlighted rows and columns. */
function Bands({ rows, columns, left, side }: { rows: number[]; columns: number[]; left: number; side: number }) {
  // Each row or column is a closed rectangle, and one path holds them all.
  const path = [
    ...rows.map((row) => `M${left} ${TOP + CELL * row}h${side}v${CELL}h${-side}z`),
    ...columns.map((column) => `M${left + CELL * column} ${TOP}h${CELL}v${side}h${-CELL}z`),
  ];
  return <path className="vr-matrix-bands" d={path.join('')} />;
}

/** So many rows share a path: the browser draws a long matrix piece by piece, and looks only at the paths it needs. */
const ROWS_PER_PATH = 100;

/**
 * Takes the model as its one prop, so moving the pointer, which changes just the lit places,
 * doesn't draw the many cells again.
 */
const AllCells = memo(function AllCells({ model }: { model: MatchMatrixModel }) {
  const places = [...model.records.keys()];
  // 250 records give the starts 0, 100 and 200; the last piece simply has 50 rows.
  const starts = places.filter((place) => place % ROWS_PER_PATH === 0);
  return starts.map((start) => (
    <CellPaths key={start} model={model} rows={places.slice(start, start + ROWS_PER_PATH)} isLit={() => true} />
  ));
});

/** Those of the highlighted rows and columns, over the faded others. */
function LitCells({ model, rows, columns }: { model: MatchMatrixModel; rows: number[]; columns: number[] }) {
  if (rows.length === 0) return null;
  const [litRows, litColumns] = [new Set(rows), new Set(columns)];
  // A column's cells lie in the rows of the records that its own is linked to.
  const crossing = columns.flatMap((column) => model.rows[column]!.map((cell) => cell.column));
  // The lit rows are needed whole, the crossing rows just for their cells in a lit column, which
  // isLit sorts out. The set matters: a row listed twice would add its cells twice.
  return (
    <CellPaths
      model={model}
      rows={[...new Set([...rows, ...crossing])]}
      isLit={(row, column) => litRows.has(row) || litColumns.has(column)}
    />
  );
}

/** The linked cells of some rows, one path for each shade. */
function CellPaths({
  model: { records, rows: cells, maxCount },
  rows,
  isLit,
}: {
  model: MatchMatrixModel;
  rows: readonly number[];
  isLit: (row: number, column: number) => boolean;
}) {
  // For each count of rules, the rows that have such cells, with the columns of these cells.
  const shades = new Map<number, { row: number; columns: number[] }[]>();
  const add = (row: number, column: number, count: number) => {
    const ofShade = shades.get(count) ?? [];
    shades.set(count, ofShade);
    // The rows arrive one after another, so looking at the last entry is enough to find the
    // current row. Cells in row 4 at columns 2, 3 and 7 with the same count end up in one entry.
    const last = ofShade.at(-1);
    if (last?.row === row) last.columns.push(column);
    else ofShade.push({ row, columns: [column] });
  };
  for (const row of rows) {
    for (const { column, count } of cells[row]!) if (isLit(row, column)) add(row, column, count);
  }
  // The opacity is the count's share of the largest one: 2 rules where the maximum is 4 give 0.5.
  // The maximum is that of the whole model, so lit cells have the same shade as in the full layer.
  return Array.from(shades, ([count, ofShade]) => (
    <path
      key={count}
      className="vr-matrix-cell"
      d={cellsPath(ofShade, records.length)}
      fillOpacity={count / maxCount}
    />
  ));
}
