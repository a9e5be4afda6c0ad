/*
 * Draws the head of one column: its label, which sorts when clicked, an optional control, the
 * charts of its values and the handle that resizes it. It holds no state of its own: width,
 * sorting and filter come in as props, and each gesture goes out through a callback.
 */
import { ChevronDown, ChevronUp } from 'lucide-react';
import type { ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import {
  COLUMN_TYPES,
  type ColumnKind,
  type ColumnProfile,
  type FilterChip,
  type ProfileBucket,
} from '../../../shared/column-profile.ts';
import { ColumnResizeHandle } from '../column-profile/ColumnResizeHandle.tsx';
import { DistributionChart } from '../column-profile/DistributionChart.tsx';
import { QualityBar } from '../column-profile/QualityBar.tsx';
import type { ColumnDisplay, SortDir } from './column.ts';
import type { HeadCellDrag } from './column-layout.ts';
import './HeadCell.css';

export interface HeadCellProps {
  label: string;
  kind: ColumnKind;
  display?: ColumnDisplay | undefined;
  /** Nothing where the table has no charts; null keeps the room for one that is still counted. */
  profile?: ColumnProfile | null | undefined;
  /**
   * Left out, the bars are still drawn, but picking one has nothing to call.
   */
  onPick?: ((bucket: ProfileBucket) => void) | undefined;
  /** The filter on this column, whose bars are marked. */
  pinned?: FilterChip | undefined;
  /** In px. */
  width: number;
  sortable?: boolean | undefined;
  /** Of the column that is sorted. */
  sortDir?: SortDir | undefined;
  onSort?: (() => void) | undefined;
  drag?: HeadCellDrag | undefined;
  /**
   * Gets the width once it is settled; `onPreview` is the handle's other callback, for a width not
   * committed yet.
   */
  onResize: (px: number) => void;
  onResetWidth: () => void;
  onPreview?: ((px: number) => void) | undefined;
  /** Stands under the label. */
  control?: ReactNode;
  /**
   * False leaves the attribute out altogether, since React would write it as "false" and a
   * selector for its presence would still match.
   */
  muted?: boolean | undefined;
}

export function HeadCell(props: HeadCellProps) {
  // An undefined `profile` also drops the sign and name of the column's type; null keeps them, so
  // they can be read while the charts are counted.
  const { label, kind, display, profile, width, sortable = true, sortDir, onSort, drag, control, muted } = props;
  const { t } = useTranslation();
  // An unsorted column gets the downward caret as well; what sets it apart is the missing
  // `aria-sort`.
  const Caret = sortDir === 'asc' ? ChevronUp : ChevronDown;
  // The drag props are spread first, so the cell's own attributes win over them. The width is set
  // as minimum and maximum too, to keep a long label from stretching the column.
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
        {profile !== undefined && (
          <small>
            {COLUMN_TYPES[kind].sign} {kind}
          </small>
        )}
      </div>
      {control}
      {profile && (
        <>
          <QualityBar profile={profile} />
          <DistributionChart chart={profile.chart} onPick={props.onPick} pinned={props.pinned} />
        </>
      )}
      {profile === null && <div className="vr-head-charts-room" />}
      <ColumnResizeHandle
        width={width}
        onCommit={props.onResize}
        onReset={props.onResetWidth}
        onPreview={props.onPreview}
      />
    </th>
  );
}
