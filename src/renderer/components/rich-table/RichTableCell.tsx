import type { ReactNode, SyntheticEvent } from 'react';
import { isBlank } from '../../../shared/column-profile/cell-values.ts';
import { useFormatters } from '../../providers/LocaleProvider.tsx';
import type { RichTableColumn } from './column.ts';
import { IdentityContent } from './IdentityContent.tsx';
import type { EmptyCells } from './props.ts';
import './RichTableCell.css';
import { shownText } from './shown-value.ts';

export interface RichTableCellProps<Row> {
  column: RichTableColumn<Row>;
  row: Row;
  emptyCells?: EmptyCells | undefined;
}

/** One cell of a table's body. All cells of a row, also those without a column, share the class `vr-cell`. */
export function RichTableCell<Row>({ column, row, emptyCells = 'dash' }: RichTableCellProps<Row>) {
  const { display = 'text', cell, identity, interactive } = column;
  const value = column.getValue(row);
  const common = {
    className: 'vr-cell',
    'data-display': display,
    ...(interactive && ownClicks),
  };
  if (display !== 'identity' && isBlank(value) && (emptyCells === 'null' || !cell)) {
    return (
      <td {...common} data-blank={emptyCells}>
        {emptyCells === 'null' ? 'null' : (column.blankText?.(row) ?? '—')}
      </td>
    );
  }
  if (cell) return <td {...common}>{cell(row)}</td>;
  const isText = display === 'text' || display === 'mono';
  return (
    <td {...common} title={isText ? value : undefined}>
      {display === 'identity' ? (
        <IdentityContent identity={identity?.(row) ?? { name: value }} />
      ) : isText ? (
        value
      ) : (
        <Formatted column={column} value={value} />
      )}
    </td>
  );
}

/** Keeps the click of a control in a row from being the row's own. */
export function keepFromRow(event: SyntheticEvent): void {
  event.stopPropagation();
}

/** For a cell with controls. Their keys go on to the window, which has some of its own; the row leaves them alone. */
export const ownClicks = { onClick: keepFromRow };

function Formatted<Row>({ column, value }: { column: RichTableColumn<Row>; value: string }): ReactNode {
  return shownText(value, column, useFormatters());
}
