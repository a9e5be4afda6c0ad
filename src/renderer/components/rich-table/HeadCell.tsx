import { ChevronDown, ChevronUp } from 'lucide-react';
import type { ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import { type ColumnKind, type ColumnProfile, KIND_GLYPH, KIND_LABEL } from '../../../shared/column-profile.ts';
import type { ColumnDisplay, SortDir } from './column.ts';
import type { HeadCellDrag } from './column-layout.ts';
import './HeadCell.css';

export interface HeadCellProps {
  label: string;
  kind: ColumnKind;
  display?: ColumnDisplay | undefined;
  /** Nothing where the table has no charts. */
  profile?: ColumnProfile | undefined;
  /** In px. */
  width: number;
  sortable?: boolean | undefined;
  /** Of the column that is sorted. */
  sortDir?: SortDir | undefined;
  onSort?: (() => void) | undefined;
  drag?: HeadCellDrag | undefined;
  /** Stands under the label. */
  control?: ReactNode;
  muted?: boolean | undefined;
}

export function HeadCell(props: HeadCellProps) {
  const { label, kind, display, profile, width, sortable = true, sortDir, onSort, drag, control, muted } = props;
  const { t } = useTranslation();
  const Caret = sortDir === 'asc' ? ChevronUp : ChevronDown;
  return (
    <th
      {...drag}
      className="vr-head"
      scope="col"
      aria-sort={sortDir && (sortDir === 'asc' ? 'ascending' : 'descending')}
      data-display={display}
      data-muted={muted || undefined}
      style={{ width, minWidth: width, maxWidth: width }}
    >
      <div className="vr-head-label">
        {sortable ? (
          <button type="button" title={t('ui.richTable.sortBy', { column: label })} onClick={onSort}>
            <span className="vr-cut">{label}</span>
            <Caret aria-hidden />
          </button>
        ) : (
          <span className="vr-cut" title={label}>
            {label}
          </span>
        )}
        {profile && (
          <small>
            {KIND_GLYPH[kind]} {KIND_LABEL[kind]}
          </small>
        )}
      </div>
      {control}
    </th>
  );
}
