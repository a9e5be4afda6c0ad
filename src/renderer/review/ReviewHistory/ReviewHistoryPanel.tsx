/*
 * Shows past review decisions about an entity in a table that loads further pages on demand. The
 * entity's record ids go to `useDecisions`, whose decisions `historyRows` turns into rows; the
 * same records also supply the labels in the columns. Loading, errors and the cursor for the next
 * page come from that hook, while the table reports back whether a filter is active.
 */
import { useMemo, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { type Entity, summarize } from '../../../shared/record-fields.ts';
import type { SchemaConfig } from '../../../shared/use-cases.ts';
import { RichTable } from '../../components/rich-table/RichTable.tsx';
import { recordsById } from '../../lib/entity-graph.ts';
import { useFormatters } from '../../providers/LocaleProvider.tsx';
import { bareRecordId } from '../impact.ts';
import { useReviewEngine } from '../use-review-engine.ts';
import { verdictColor } from './HistoryCells.tsx';
import { HISTORY_FIELD_ALIASES, historyColumns } from './history-columns.tsx';
import { historyRows } from './history-rows.ts';
import { useDecisions } from './use-decisions.ts';

/** The earlier decisions that involve any record of an entity, one row for each link. */
export function ReviewHistoryPanel({
  entity: { records },
  config,
  hideWhenEmpty = false,
}: {
  entity: Pick<Entity, 'records'>;
  config: SchemaConfig;
  /**
   * With it, nothing is drawn as long as no decisions are loaded: during the first read, and after
   * one that found none or failed, unless a filter is active.
   */
  hideWhenEmpty?: boolean;
}) {
  const { t } = useTranslation();
  const { formatNumber } = useFormatters();
  // Decisions are looked up by bare id, so `r1:1` and `r1:2` become a single `r1`. Empty ids are
  // dropped; if none is left, `useDecisions` gives an empty list without asking the engine.
  const recordIds = useMemo(
    () => [...new Set(records.map(({ id }) => bareRecordId(id)))].filter((id) => id !== ''),
    [records],
  );
  const { decisions, cursor, reading, error, loadMore } = useDecisions(useReviewEngine(), recordIds);
  // The table owns the filter; this copy exists because the choice to hide the panel is made
  // before the table is drawn.
  const [isFiltered, setIsFiltered] = useState(false);
  const rows = useMemo(() => historyRows(decisions), [decisions]);
  const columns = useMemo(() => {
    // An id that isn't among the entity's current records gets undefined, and its cell then says
    // that the record is elsewhere.
    const known = recordsById(records);
    return historyColumns(t, (id) => {
      const record = known.get(id);
      return record && summarize(record, config);
    });
  }, [records, config, t]);

  // A filter that hides all keeps the panel, so that it can be taken away again.
  if (hideWhenEmpty && decisions.length === 0 && (reading === 'first' || !isFiltered)) return null;
  const text = (key: string, values: Record<string, unknown> = {}) => t(`review.history.${key}`, values);
  // The number goes in twice: `count` stays a plain number, which the translation needs to choose
  // the plural form, and `name` holds it as the page's language writes it.
  const counted = (key: string, name: string, count: number) => text(key, { count, [name]: formatNumber(count) });
  return (
    <RichTable
      tableType="review-history"
      rows={rows}
      rowKey={({ key }) => key}
      rowRail={({ keep }) => verdictColor(keep)}
      columns={columns}
      miniDiagrams={rows.length > 0}
      header={{
        title: text('kicker'),
        description: [
          counted('metaDecisions', 'decisions', decisions.length),
          counted('metaLinks', 'links', rows.length),
        ].join(' · '),
      }}
      search={{
        placeholder: text('filterPlaceholder'),
        title: text('filterInputTitle'),
        aliases: HISTORY_FIELD_ALIASES,
      }}
      onFilterChange={({ active }) => setIsFiltered(active)}
      scroll="box"
      loading={reading === 'first' && rows.length === 0}
      loadMore={{
        hasMore: cursor !== null,
        loading: reading === 'more',
        onLoadMore: loadMore,
        label: text('loadMore'),
      }}
      emptyText={error === null ? text('empty') : text('error', { message: error })}
      noMatchText={text('noMatch')}
      footer={{
        // The plural follows `total`, not `shown`. A filter adds a second part to the line.
        summary: ({ shown, total, filtered }) =>
          [
            text('showing', { count: total, shown: formatNumber(shown), total: formatNumber(total) }),
            ...(filtered ? [text('filterScope')] : []),
          ].join(' · '),
      }}
    />
  );
}
