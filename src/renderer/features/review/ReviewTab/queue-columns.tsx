/*
 * Describes the review queue to the table: its columns, the badges beside a name, and the fields
 * and aliases for its filter. Most columns take shared cell contents and a function that picks
 * their values from a `QueueRow`; labels are added in one last step. The results depend on the
 * arguments alone, so callers can memoise them.
 */
import type { TFunction } from 'i18next';
import { Lock } from 'lucide-react';
import { formatDateTime } from '../../../../shared/format.ts';
import type { SchemaConfig } from '../../../../shared/use-cases.ts';
import type { RichTableColumn, RowBadge } from '../../../components/rich-table/column.ts';
import type { SearchField } from '../../../components/rich-table/props.ts';
import { formatAge } from '../../../lib/format-age.ts';
import { entityContent, fingerprintContent } from '../../lookup/cells/entity-columns.tsx';
import { caseFactContents } from '../case-fact-columns.tsx';
import type { QueueRow } from './queue-rows.ts';

export function queueColumns(t: TFunction, config: SchemaConfig): RichTableColumn<QueueRow>[] {
  const facts = caseFactContents<QueueRow>(t, (row) => row);
  // Columns name a `labelKey` until the last step, which makes `review.table.colAge` of `colAge`
  // and looks up its text.
  const columns: (Omit<RichTableColumn<QueueRow>, 'label'> & { labelKey: string })[] = [
    {
      id: 'entity',
      labelKey: 'colEntity',
      ...entityContent<QueueRow>(({ reviewCase, name }) => ({ id: reviewCase.entityID, name })),
      // Stands after the spread, so it replaces an identity that the shared content may bring. A
      // stale case shows an explanation where the entity id would be.
      identity: (row) => ({
        name: row.name,
        isEntity: true,
        secondary: row.stale ? t('review.table.staleEntity') : row.reviewCase.entityID,
        badges: badgesOf(row, t),
      }),
    },
    { id: 'size', labelKey: 'colEntitySize', ...facts.size },
    { id: 'impact', labelKey: 'colImpact', ...facts.impact },
    {
      id: 'fingerprint',
      labelKey: 'colFingerprint',
      ...fingerprintContent<QueueRow>(({ model, tier }) => (model ? { model, tier } : undefined), config.id),
    },
    { id: 'coherence', labelKey: 'colCoherence', ...facts.coherence },
    {
      id: 'age',
      labelKey: 'colAge',
      kind: 'string',
      width: 116,
      // The value is the same text that the cell shows; the exact time of creation is only in the
      // tooltip.
      getValue: ({ ageMs }) => formatAge(t, ageMs),
      cell: ({ ageMs, reviewCase }) => (
        <span title={formatDateTime(reviewCase.createdAt, { dateStyle: 'medium', timeStyle: 'short' })}>
          {formatAge(t, ageMs)}
        </span>
      ),
    },
  ];
  // `labelKey` is taken out before the columns reach the table, and `sortable` comes last so that
  // it overrides what shared contents set.
  return columns.map(({ labelKey, ...column }) => ({
    ...column,
    label: t(`review.table.${labelKey}`),
    sortable: false,
  }));
}

/**
 * A case can be both claimed and stale: then it has two badges, the claim first.
 */
function badgesOf({ held, stale, reviewCase }: QueueRow, t: TFunction): RowBadge[] {
  return [
    ...(held
      ? [
          {
            label: t('review.table.held'),
            variant: 'warning',
            icon: Lock,
            title: reviewCase.claimedBy?.name,
          } as const,
        ]
      : []),
    ...(stale ? [{ label: t('review.table.stale'), variant: 'secondary' } as const] : []),
  ];
}

/** What the queue can be filtered by without a column of its own. */
export function queueSearchFields(t: TFunction): SearchField<QueueRow>[] {
  return [
    { id: 'id', label: t('review.table.filterFieldId'), getValue: ({ reviewCase }) => reviewCase.entityID },
    {
      id: 'record',
      label: t('review.table.filterFieldRecord'),
      match: 'token',
      // Joined with spaces, as in `r1 r2`, so that each id is a token of its own.
      getValue: ({ reviewCase }) => reviewCase.recordIDs.join(' '),
    },
    { id: 'email', label: t('review.table.filterFieldEmail'), match: 'domain', getValue: ({ email }) => email },
  ];
}

/** Names that people type for columns and fields. */
export const QUEUE_ALIASES: Readonly<Record<string, string>> = {
  name: 'entity',
  records: 'size',
  entityid: 'id',
  recordid: 'record',
  mail: 'email',
};
