import type { LinkProps } from '@tanstack/react-router';
import type { LucideIcon } from 'lucide-react';
import type { ReactNode } from 'react';
import { COLUMN_TYPES, type ColumnKind, deriveMatch, type MatchMode } from '../../../shared/column-profile.ts';
import type { AvatarLook } from '../RemoteAvatar.tsx';
import type { BadgeVariant } from '../ui/Badge.tsx';

/** A column as a table's owner declares it. */
export interface RichTableColumn<Row> {
  /** The key of layout, sort, chips and steering. */
  id: string;
  label: string;
  kind: ColumnKind;
  /** What sorts and is exported. Filters, searches and charts read it as the cell shows it. */
  getValue: (row: Row) => string;
  match?: MatchMode | undefined;
  /** In px, until the user resizes the column. */
  width?: number | undefined;
  sortable?: boolean | undefined;
  display?: ColumnDisplay | undefined;
  /** How many of them the cell shows of a number. */
  decimals?: number | undefined;
  identity?: ((row: Row) => RowIdentity) | undefined;
  cell?: ((row: Row) => ReactNode) | undefined;
  /** Stands in the cell in place of the dash when there is no value. */
  blankText?: ((row: Row) => string) | undefined;
  /** The cell holds controls, whose clicks and keys aren't the row's. */
  interactive?: boolean | undefined;
  /** How a chip shows one value. */
  valueLabel?: ((value: string) => string) | undefined;
}

export type ColumnDisplay = 'text' | 'number' | 'date' | 'datetime' | 'mono' | 'identity';

/** What tells a row from the others: its name with what stands beside and under it. */
export interface RowIdentity {
  name: string;
  /** The name is the label of an entity, with what its golden record says beside its name. */
  isEntity?: boolean | undefined;
  /** Where the name leads, in a table whose rows can't be clicked. */
  link?: Pick<LinkProps, 'to' | 'params'> | undefined;
  secondary?: string | undefined;
  /** Where the second line only sums up. */
  secondaryTitle?: string | undefined;
  note?: string | undefined;
  badges?: readonly RowBadge[] | undefined;
  lead?: RowLead | undefined;
}

export interface RowBadge {
  label: string;
  variant?: BadgeVariant | undefined;
  icon?: LucideIcon | undefined;
  iconOnly?: boolean | undefined;
  title?: string | undefined;
  spin?: boolean | undefined;
}

export type RowTone = 'success' | 'warning' | 'danger' | 'info' | 'neutral';

export type RowLead =
  | { kind: 'dot'; tone: RowTone; pulse?: boolean | undefined; title?: string | undefined }
  | { kind: 'avatar'; src?: string | null | undefined; fallback: ReactNode; look?: AvatarLook | undefined }
  | { kind: 'rail'; tone?: RowTone | undefined };

export const DEFAULT_COLUMN_WIDTH = 172;

/** How a chip on this column matches. */
export function columnMatch({ match, kind }: Pick<RichTableColumn<never>, 'match' | 'kind'>): MatchMode {
  return match ?? deriveMatch(kind);
}

export type SortDir = 'asc' | 'desc';

export function firstSortDirOf({ kind }: { kind: ColumnKind }): SortDir {
  return COLUMN_TYPES[kind].firstSort;
}
