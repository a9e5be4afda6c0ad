/*
 * Draws a grid that shows which record fills which field, with the records gathered in coloured
 * blocks. The model fixes the order of rows and columns, and placeGrid turns its counts into
 * coordinates that cells, headings, frames and the pointer area share. The cells carry no
 * handlers: one rectangle over the grid catches the pointer and the row is worked out from its
 * height, while a block answers for its group. Cells and headings are memoised and depend on the
 * model, so hovering leaves them as they are.
 */
import { memo, useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import { DiagramFooter } from '../../../components/diagram-card/DiagramFooter.tsx';
import { inkOf } from '../../../lib/palette.ts';
import { useUsecaseText } from '../../../lib/usecase-text.ts';
import { useFormatters } from '../../../providers/LocaleProvider.tsx';
import { useCountText } from '../../../providers/use-count-text.ts';
import type { DiagramInput } from '../diagram-input.ts';
import { cutText } from '../drawing/cut-text.ts';
import { DiagramSvg } from '../drawing/DiagramSvg.tsx';
import { DiagramText } from '../drawing/DiagramText.tsx';
import { fitText, ROOM_ABOVE_GRID } from '../drawing/fit-text.ts';
import { GroupingPicker, useAttributeNoun } from '../drawing/GroupingPicker.tsx';
import { pointerPlace } from '../drawing/pointer-place.ts';
import { MatchExplainerToggle } from '../MatchExplainer/MatchExplainerToggle.tsx';
import { useHoveredRecord } from '../pointer/record-events.ts';
import { useGroupAnswer } from '../pointer/use-group-answer.ts';
import { type OnMark, usePointer } from '../pointer/use-pointer.ts';
import { useRecordAnswers } from '../pointer/use-record-answers.ts';
import type { RecordBlock } from '../records/ranked-groups.ts';
import './CompletenessMatrix.css';
import { buildCompleteness, CELL, type Completeness, GRID_TOP, placeGrid, WIDTH } from './completeness.ts';

/** What lies under the pointer. */
type Mark = { recordId: string } | { group: RecordBlock };

/** Which fields the records of an entity fill: a row for each record, a column for each field. */
export function CompletenessMatrix({ entity, config, grouping }: DiagramInput) {
  const { t } = useTranslation();
  const countText = useCountText();
  const groupBy = grouping.value;
  const attribute = useAttributeNoun(grouping);
  const unknownLabel = t('exploration.charts.common.unknownValue');
  const model = useMemo(
    () => buildCompleteness(entity.records, config, groupBy, unknownLabel),
    [entity.records, config, groupBy, unknownLabel],
  );
  const { records, columns, present, blocks } = model;
  const grid = placeGrid(model);
  const { record } = useRecordAnswers(entity.id);
  const group = useGroupAnswer({ entity, config, grouping });
  const { tip, area, on } = usePointer<Mark>({
    entityId: entity.id,
    layout: model,
    // Rows are 13 high from y 100 on: a pointer at y 130 gives 30 / 13 = 2.3, so row 2. Past
    // either end the index finds no record, and null says that nothing is pointed at. The column
    // plays no part, as the answer is for the whole record.
    find(event) {
      const { y } = pointerPlace(event, event.currentTarget);
      const pointed = records[Math.floor((y - GRID_TOP) / CELL)];
      return pointed ? { recordId: pointed.id } : null;
    },
    answer: (mark) => ('group' in mark ? group(mark.group) : record(mark.recordId)),
  });
  const hoveredId = useHoveredRecord(entity.id);
  // This is -1 when nothing is hovered or the hovered record isn't among the rows. The checks for
  // >= 0 then keep the cells unfaded and leave out the extra row drawn on top.
  const hovered = records.findIndex(({ id }) => id === hoveredId);

  return (
    <>
      <DiagramSvg
        width={WIDTH}
        height={grid.viewHeight}
        label={t('exploration.charts.completeness.ariaLabel', { id: entity.id })}
        tip={tip}
        hasGlow
        scrolls
        tools={
          <>
            <GroupingPicker surface="completeness" grouping={grouping} />
            <MatchExplainerToggle />
          </>
        }
      >
        <Key />
        <ColumnTexts model={model} schemaId={config.id} />
        <g className="vr-completeness-cells" data-faded={hovered >= 0 || undefined}>
          <Cells present={present} x={grid.x} />
        </g>
        {hovered >= 0 && <CellRows present={present} x={grid.x} from={hovered} to={hovered + 1} />}
        {blocks.map((block) => (
          <Block key={block.id} block={block} grid={grid} on={on} />
        ))}
        <rect {...area} className="vr-diagram-hit" x={grid.x} y={GRID_TOP} width={grid.width} height={grid.height} />
      </DiagramSvg>
      <DiagramFooter
        description={t('exploration.charts.completeness.footer', {
          records: countText('exploration.charts.common.recordCount', records.length),
          attributes: columns.length,
          attribute,
        })}
        legend={blocks.map(({ label, color }) => ({ label, color }))}
      />
    </>
  );
}

function Key() {
  const { t } = useTranslation();
  return (
    <>
      <rect className="vr-completeness-present" x="18" y="14" width="9" height="9" rx="2" />
      <DiagramText x="33" y="22" size={10} look="note">
        {t('exploration.charts.completeness.present')}
      </DiagramText>
      <rect className="vr-completeness-missing" x="82" y="14" width="9" height="9" rx="2" />
      <DiagramText x="97" y="22" size={10} look="note">
        {t('exploration.charts.completeness.missing')}
      </DiagramText>
    </>
  );
}

const LONGEST_HEAD = 22;
/**
 * A share below this turns the column's percentage red. Exactly 0.4 keeps the normal colour, as
 * the test is strict.
 */
const FEW = 0.4;

/** Heads the columns, and tells under them how many records fill each. */
const ColumnTexts = memo(function ColumnTexts({
  model,
  schemaId,
}: {
  model: Completeness;
  schemaId: DiagramInput['config']['id'];
}) {
  const { t } = useTranslation();
  const { formatNumber } = useFormatters();
  const { fieldLabel } = useUsecaseText(schemaId);
  // Computed here instead of passed in: placeGrid returns a new object on every call, and such a
  // prop would make the memo useless. The same model gives the same numbers as in the parent.
  const { x, width, bottom } = placeGrid(model);
  return (
    <>
      {model.columns.map((field, column) => {
        // The centre of the column: with x at 486.5, column 2 has it at 486.5 + 13 * 2.5 = 519.
        // Both texts turn by -60 degrees round points near it, the head running upwards from y 92,
        // the percentage ending just below the grid.
        const middle = x + CELL * (column + 0.5);
        const share = model.shares[column]!;
        return (
          <g key={field.id}>
            <DiagramText size={11} isTight transform={`translate(${middle} 92) rotate(-60)`}>
              {fitText(cutText(fieldLabel(field), LONGEST_HEAD), { width: ROOM_ABOVE_GRID, size: 11 })}
            </DiagramText>
            <DiagramText
              size={11}
              isTight
              textAnchor="end"
              transform={`translate(${middle + 4} ${bottom + 12}) rotate(-60)`}
              style={share < FEW ? { fill: 'var(--vr-red-text)' } : undefined}
            >
              {formatNumber(share, { style: 'percent' })}
            </DiagramText>
          </g>
        );
      })}
      <DiagramText x={x + width / 2} y={bottom + 54} size={9} look="caption" textAnchor="middle">
        {t('exploration.charts.completeness.populatedPerColumn')}
      </DiagramText>
    </>
  );
});

/** So many rows share a path: the browser draws a long matrix piece by piece, and looks only at the paths it needs. */
const ROWS_PER_PATH = 100;

/**
 * With 250 rows the starts are 0, 100 and 200, and the last piece ends at 250 instead of 300. No
 * rows give no paths. The start is a stable key, as pieces only come or go at the end.
 */
const Cells = memo(function Cells({ present, x }: { present: Completeness['present']; x: number }) {
  const starts = Array.from({ length: Math.ceil(present.length / ROWS_PER_PATH) }, (_, at) => at * ROWS_PER_PATH);
  return starts.map((start) => (
    <CellRows key={start} present={present} x={x} from={start} to={Math.min(start + ROWS_PER_PATH, present.length)} />
  ));
});

/**
 * Draws the rows from `from` up to but not including `to`, which must lie within present. It
 * serves the pieces of the whole matrix and, once more, the hovered row alone.
 */
function CellRows({ present, x, from, to }: { present: Completeness['present']; x: number; from: number; to: number }) {
  const cells = { present: '', missing: '' };
  for (let row = from; row < to; row++) {
    present[row]!.forEach((isPresent, column) => {
      // Each square is 12 wide in a cell of 13, set in by half a unit, which leaves a gap of 1
      // between neighbours. Row 2, column 1 at x 486.5 starts at 486.5 + 13 + 0.5 = 500 and 100 +
      // 26 + 0.5 = 126.5.
      const cell = `M${x + CELL * column + 0.5} ${GRID_TOP + CELL * row + 0.5}h12v12h-12z`;
      cells[isPresent ? 'present' : 'missing'] += cell;
    });
  }
  return (
    <>
      <path className="vr-completeness-present" d={cells.present} />
      <path className="vr-completeness-missing" d={cells.missing} />
    </>
  );
}

const LONGEST_LABEL = 18;
/** From this height on, there is room for the number of records under the label. */
const TWO_LINES = 24;

function Block({
  block,
  grid,
  on,
}: {
  block: RecordBlock;
  grid: ReturnType<typeof placeGrid>;
  on: OnMark<{ group: RecordBlock }>;
}) {
  const countText = useCountText();
  const { color, label, isUnknown, start, end } = block;
  // Both ends belong to the block, so rows 0 to 1 are two records.
  const count = end - start + 1;
  const top = GRID_TOP + start * CELL;
  const height = count * CELL;
  const middle = top + height / 2;
  const right = grid.x + grid.width + 12;
  // One row is 13 high and gets the label alone; two rows make 26, enough for the count as well.
  // With the count, the label moves up from the middle to make room.
  const hasCount = height >= TWO_LINES;
  // Records without a value have nothing to filter by.
  return (
    <g {...(!isUnknown && on({ group: block }))}>
      <rect
        className="vr-completeness-frame"
        x={grid.x - 1}
        y={top - 1}
        width={grid.width + 2}
        height={height + 2}
        stroke={color}
      />
      <rect x={grid.x - 9} y={top + 1.5} width="3" height={height - 3} rx="1.5" fill={color} opacity="0.85" />
      <DiagramText x={right} y={hasCount ? middle - 3 : middle + 4} size={11} style={{ fill: inkOf(color) }}>
        {cutText(label, LONGEST_LABEL)}
      </DiagramText>
      {hasCount && (
        <DiagramText x={right} y={middle + 9} size={9.5} look="figure">
          {countText('exploration.charts.common.recordCount', count)}
        </DiagramText>
      )}
    </g>
  );
}
