/*
 * Draws the cell with a row's buttons and works out the width of its column. The width counts each
 * item, while the cell leaves out those hidden for its row, so the column stays equally wide for
 * all rows. `ownClicks` on the cell keeps a button's click from counting as a click on the row.
 */
import { classNames } from '../../lib/class-names.ts';
import { Button } from '../ui/Button.tsx';
import type { RowAction, RowActions } from './props.ts';
import { ownClicks } from './RichTableCell.tsx';
import './RowActions.css';

const BUTTON = 24;
const GAP = 2;
const PADDING = 14;

/** Has room for every action that a row can show; 0 when there is none. */
export function rowActionsWidth({ items, width }: Pick<RowActions<never>, 'items' | 'width'>): number {
  if (width !== undefined) return width;
  // There is one gap fewer than there are buttons: three make 3 * 26 - 2 + 28 = 104 px.
  return items.length === 0 ? 0 : items.length * (BUTTON + GAP) - GAP + 2 * PADDING;
}

export interface RowActionsCellProps<Row> {
  actions: RowActions<Row>;
  row: Row;
}

export function RowActionsCell<Row>({ actions, row }: RowActionsCellProps<Row>) {
  return (
    <td className="vr-cell vr-row-actions" {...ownClicks}>
      <div>
        {actions.items
          .filter(({ hidden }) => !hidden?.(row))
          .map((item) => (
            <RowActionButton key={item.id} item={item} row={row} />
          ))}
      </div>
    </td>
  );
}

export function RowActionButton<Row>({ item, row }: { item: RowAction<Row>; row: Row }) {
  const { icon: Icon, destructive } = item;
  const label = item.labelFor?.(row) ?? item.label;
  // Only `undefined` leaves the button enabled; an empty reason disables it too.
  const reason = item.disabled?.(row);
  const button = (
    <Button
      variant="ghost"
      className={classNames('vr-row-action', destructive && 'vr-row-action-destructive')}
      disabled={reason !== undefined}
      title={reason === undefined ? label : undefined}
      aria-label={label}
      onClick={() => item.onClick(row)}
    >
      <Icon aria-hidden />
    </Button>
  );
  // A disabled button shows no tooltip of its own.
  return reason === undefined ? button : <span title={reason}>{button}</span>;
}
