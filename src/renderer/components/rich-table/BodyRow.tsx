/*
 * Draws one row of a table: an optional tick cell, the cells of the columns from `from` up to
 * `to`, fillers for the rest, and optional actions. What a click does is settled first, and the
 * same function then serves mouse and keyboard. While there is a selection, clicking ticks the row
 * and `rowClick` is out of use.
 */
import { type KeyboardEvent, memo } from 'react';
import { CompareSlot } from '../CompareSlot.tsx';
import { Checkbox } from '../ui/Checkbox.tsx';
import './BodyRow.css';
import type { RichTableColumn } from './column.ts';
import type { EmptyCells, RowActions, RowClick, RowMark, RowSelection } from './props.ts';
import { ownClicks, RichTableCell } from './RichTableCell.tsx';
import { RowActionsCell } from './RowActions.tsx';
import { TONE_COLOR } from './row-tone.ts';

export interface BodyRowProps<Row> {
  row: Row;
  /** The visible columns in their order. */
  cols: readonly RichTableColumn<Row>[];
  /** The columns whose cells are in the document; all when left out. */
  from?: number | undefined;
  /**
   * Exclusive. With 10 columns, `from` 3 and `to` 7, a filler spans 3, four cells follow, and the
   * last filler spans 10 - 7 + 1 = 4: the three columns left and one more that ends every row.
   */
  to?: number | undefined;
  /** Its place among all rows of the table, the head counted as the first. */
  rowIndex?: number | undefined;
  rowClick?: RowClick<Row> | undefined;
  dimmed?: boolean | undefined;
  mark?: RowMark | undefined;
  /** A colour. */
  rail?: string | undefined;
  /**
   * Called with undefined when the pointer leaves.
   */
  onHover?: ((row: Row | undefined) => void) | undefined;
  selection?: RowSelection<Row> | undefined;
  actions?: RowActions<Row> | undefined;
  emptyCells?: EmptyCells | undefined;
}

/**
 * `memo` compares props by identity: a changed tick reaches the row only through a new
 * `selection`, and handlers made anew on each render would draw all rows again. The cast at the
 * end restores the type parameter that `memo` loses.
 */
export const BodyRow = memo(function BodyRow<Row>(props: BodyRowProps<Row>) {
  const {
    row,
    cols,
    from = 0,
    to = cols.length,
    rowIndex,
    rowClick,
    dimmed,
    mark,
    onHover,
    selection,
    actions,
    emptyCells,
  } = props;
  // Undefined when the row can be ticked; otherwise the text that replaces the hint as its
  // tooltip.
  const reason = selection?.disabled?.(row);
  const canClick = rowClick !== undefined && (rowClick.enabled?.(row) ?? true);
  const toggle = selection && reason === undefined ? () => selection.onToggle(row) : undefined;
  // Undefined leaves the row without focus, click and key handlers, as for a row that can't be
  // ticked.
  const act = selection ? toggle : canClick ? () => rowClick.onClick(row) : undefined;
  // With a badge the slot is drawn and the checkbox gets the class that hides it from view, but it
  // stays in the document with its label.
  const side = selection?.badge?.(row);
  const rail = railTone(row, cols) ?? props.rail;
  return (
    <tr
      className="vr-row"
      aria-rowindex={rowIndex}
      title={selection ? (reason ?? selection.hint) : canClick ? rowClick.label : undefined}
      data-dimmed={dimmed || undefined}
      data-mark={mark}
      data-rail={rail ? '' : undefined}
      style={rail ? { ['--vr-rail' as string]: rail } : undefined}
      onPointerEnter={onHover && (() => onHover(row))}
      onPointerLeave={onHover && (() => onHover(undefined))}
      {...(act && {
        tabIndex: 0,
        'data-clickable': '',
        onClick: act,
        onKeyDown: (event: KeyboardEvent) => {
          // Keys pressed in a checkbox, link or button inside the row bubble up to here; without
          // the check on the target, Space on the checkbox would toggle twice.
          if (event.target !== event.currentTarget || (event.key !== 'Enter' && event.key !== ' ')) return;
          // Space would scroll the page.
          event.preventDefault();
          act();
        },
      })}
    >
      {selection && (
        <td className="vr-cell vr-row-tick" {...ownClicks}>
          {side && <CompareSlot side={side} size="small" />}
          <Checkbox
            className={side && 'vr-visually-hidden'}
            checked={selection.isSelected(row)}
            disabled={reason !== undefined}
            aria-label={selection.rowLabel(row)}
            onChange={() => selection.onToggle(row)}
          />
        </td>
      )}
      {from > 0 && <td className="vr-cell" colSpan={from} />}
      {cols.slice(from, to).map((column) => (
        <RichTableCell key={column.id} column={column} row={row} emptyCells={emptyCells} />
      ))}
      <td className="vr-cell" colSpan={cols.length - to + 1} />
      {actions && <RowActionsCell actions={actions} row={row} />}
    </tr>
  );
}) as <Row>(props: BodyRowProps<Row>) => React.ReactNode;

/** The colour of the first identity that has a rail. */
function railTone<Row>(row: Row, cols: readonly RichTableColumn<Row>[]): string | undefined {
  for (const { display, identity } of cols) {
    const lead = display === 'identity' ? identity?.(row).lead : undefined;
    // A rail without a tone ends the search too; the row then falls back to its `rail` prop.
    if (lead?.kind === 'rail') return lead.tone && TONE_COLOR[lead.tone];
  }
  return undefined;
}
