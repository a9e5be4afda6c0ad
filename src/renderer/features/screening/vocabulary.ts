import type { TFunction } from 'i18next';
import { Ban, CircleAlert, CircleCheck, CircleDashed, CircleMinus, CircleX, type LucideIcon } from 'lucide-react';
import type { BatchSearchRow, RowChange, RowChangeKind } from '../../../shared/batch-search.ts';
import { BATCH_SEARCH_STATUS_ORDER, type BatchSearchRowStatus } from '../../../shared/ipc-contracts/screening.ts';
import type { ScreeningRunDiff } from '../../../shared/screening-list.ts';
import type { BadgeVariant } from '../../components/ui/Badge.tsx';

export interface StatusLook {
  icon: LucideIcon;
  /** Of the icon and of the rail at a row's edge. */
  color: string;
  chartColor: string;
  /** Charts only outline what was never searched. */
  isDashed: boolean;
  badge: BadgeVariant;
}

export const STATUS_LOOK: Readonly<Record<BatchSearchRowStatus, StatusLook>> = {
  matched: look(CircleCheck, 'success', 'success', 'success'),
  'no-hit': look(CircleMinus, 'fg-subtle', 'border-strong', 'secondary'),
  skipped: look(CircleAlert, 'warning', 'warning', 'warning'),
  error: look(CircleX, 'red-hex', 'red-hex', 'destructive'),
  'not-run': { ...look(CircleDashed, 'fg-muted', 'fg-subtle', 'secondary'), isDashed: true },
  filtered: { ...look(Ban, 'fg-subtle', 'border', 'secondary'), isDashed: true },
};

function look(icon: LucideIcon, color: string, chartColor: string, badge: BadgeVariant): StatusLook {
  return { icon, color: `var(--vr-${color})`, chartColor: `var(--vr-${chartColor})`, isDashed: false, badge };
}

/** The changes that a row of a run can have had since the run before. */
export const ROW_KINDS = ['new-match', 'match-lost', 'new-row', 'row-changed', 'not-compared'] as const;
const KINDS: readonly string[] = [...ROW_KINDS, 'unchanged', 'removed-row'] satisfies (RowChangeKind | 'removed-row')[];

/** Texts are named like the codes that travel and are stored: "no-hit" is "noHit". */
const textName = (code: string) => code.replace(/-(.)/g, (_, letter: string) => letter.toUpperCase());

export const isRowStatus = (text: string): text is BatchSearchRowStatus =>
  BATCH_SEARCH_STATUS_ORDER.some((status) => status === text);

export const statusLabel = (status: BatchSearchRowStatus, t: TFunction): string =>
  t(`batchSearch.status.${textName(status)}`);

/** Why a row has no outcome, where there is a reason. */
export const reasonText = ({ reason, error }: Pick<BatchSearchRow, 'reason' | 'error'>, t: TFunction) =>
  reason ? t(`batchSearch.reasons.${textName(reason)}`) : error;

/** A value that is no kind of change stays as it was typed. */
export const changeLabel = (value: string, t: TFunction): string =>
  KINDS.includes(value) ? t(`batchSearch.lists.change.${textName(value)}`) : value;

/** The status that a typed text names, by its code or its label. */
export const statusFromText = (text: string, t: TFunction): BatchSearchRowStatus | undefined =>
  BATCH_SEARCH_STATUS_ORDER.find((status) => isNamed(text, status, statusLabel(status, t)));

export const changeFromText = (text: string, t: TFunction): string | undefined =>
  [...ROW_KINDS, 'unchanged'].find((kind) => isNamed(text, kind, changeLabel(kind, t)));

export function isNamed(text: string, ...names: string[]): boolean {
  const wanted = text.trim().toLowerCase();
  return names.some((name) => name.toLowerCase() === wanted);
}

export const changedRowCount = ({ counts }: Pick<ScreeningRunDiff, 'counts'>): number =>
  ROW_KINDS.reduce((sum, kind) => sum + counts[kind], 0);

/** What happened to the records that a row matches, in words. */
export function changeTitle({ newRecords, lostRecords, entityMoves }: RowChange, t: TFunction): string {
  return Object.entries({ newRecords, lostRecords, movedRecords: entityMoves })
    .filter(([, { length }]) => length > 0)
    .map(([name, { length }]) => t(`batchSearch.lists.change.${name}`, { count: length }))
    .join(' · ');
}
