/*
 * Turns the desk's queue state into stat tiles, a banner for claimed cases and a table that can be
 * filtered. Claimed and open cases are merged into one order, their facts are looked up by case
 * id, and the rows are rebuilt whenever the order, the facts or the clock change. A row without
 * facts is pending: it is dimmed and holds back the figure that needs its impact. Opening, freeing
 * and loading more leave through callbacks to the owner of the state.
 */
import { LockOpen } from 'lucide-react';
import { useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import { useGoldenColumns } from '../../../components/rich-table/golden-columns.ts';
import type { RowAction } from '../../../components/rich-table/props.ts';
import { RichTable } from '../../../components/rich-table/RichTable.tsx';
import { TONE_COLOR } from '../../../components/rich-table/row-tone.ts';
import { StatTiles } from '../../../components/stat-tiles/StatTiles.tsx';
import { formatAge } from '../../../lib/format-age.ts';
import { useTicker } from '../../../lib/use-ticker.ts';
import { useUsecaseText } from '../../../lib/usecase-text.ts';
import { useFormatters } from '../../../providers/LocaleProvider.tsx';
import { useCountText } from '../../../providers/use-count-text.ts';
import type { ReviewCase, ReviewEngine } from '../../../review/engine.ts';
import { ENTITY_ROW_HEIGHT } from '../../lookup/cells/entity-columns.tsx';
import { HeldBanner } from './HeldBanner.tsx';
import { QUEUE_ALIASES, queueColumns, queueSearchFields } from './queue-columns.tsx';
import { type QueueRow, queueRow } from './queue-rows.ts';
import type { DeskState } from './review-desk.ts';
import { orderedQueue } from './review-queue.ts';
import { useCaseFacts } from './use-case-facts.ts';

/**
 * How often `now` moves on. Each tick rebuilds the rows, since their ages are counted from it.
 */
const AGES_REREAD_MS = 30_000;

/** The cases that wait for a decision, with what each decision would do. */
export function ReviewQueueTable({
  queue: { cases, heldCases, openCount, loading, loadedAt, busy, cursor, generation },
  engine,
  disabled,
  onLoadMore,
  onOpen,
  onAbandon,
}: {
  queue: DeskState;
  engine: ReviewEngine;
  /** Nothing can be opened or freed now. */
  disabled: boolean;
  onLoadMore: () => void;
  onOpen: (reviewCase: ReviewCase) => void;
  onAbandon: (caseIds: readonly string[]) => void;
}) {
  const { t } = useTranslation();
  const { formatNumber } = useFormatters();
  const countText = useCountText();
  const { config } = engine;
  const { fieldLabel } = useUsecaseText(config.id);
  const now = useTicker(AGES_REREAD_MS);
  // Memoised because the rows depend on this very array: a new one on each render would rebuild
  // them all.
  const order = useMemo(() => orderedQueue(heldCases, cases), [heldCases, cases]);
  const facts = useCaseFacts(order, engine, generation);
  const rows = useMemo(
    () => order.map((reviewCase) => queueRow(reviewCase, facts.get(reviewCase.id), now)),
    [order, facts, now],
  );
  const columns = useMemo(() => queueColumns(t, config), [t, config]);
  const fields = useMemo(() => queueSearchFields(t), [t]);
  // Sorting is off here as in `queueColumns`, so that the rows keep the order that `orderedQueue`
  // gave them.
  const goldenColumns = useGoldenColumns({ schema: config, fieldLabel, goldenOf, sortable: false });
  // Counts cases that aren't loaded yet, too. With 40 open, 2 held and 22 rows this is 42, and the
  // button for more speaks of 20.
  const waiting = openCount + heldCases.length;
  // While this or `isUnknown` holds, the total is passed to the tiles as null and not as a number.
  // Only `isUnknown` hides the table, whose empty text would claim that nothing is waiting. Once a
  // row is there, this is false even if `loadedAt` is still null.
  const isFirstRead = loading && loadedAt === null && rows.length === 0;
  /** Its first read has failed: nobody knows whether a case is waiting. */
  const isUnknown = !loading && loadedAt === null;
  // Frees one case, where the banner passes the ids of all held ones. It is hidden on rows that
  // nobody has claimed, and `disabled` answers with the reason as text, or undefined when the
  // action is free to use.
  const abandon: RowAction<QueueRow> = {
    id: 'abandon',
    label: t('review.table.abandon'),
    icon: LockOpen,
    onClick: ({ reviewCase }) => onAbandon([reviewCase.id]),
    hidden: ({ held }) => !held,
    disabled: () => (disabled ? t('review.table.busy') : undefined),
  };
  // `useFigures` is a hook, so its call has to stay outside the conditional table below and run on
  // each render.
  return (
    <>
      <StatTiles tiles={useFigures(rows, isFirstRead || isUnknown ? null : waiting, cursor !== null)} />
      <HeldBanner heldCases={heldCases} disabled={disabled} onResume={onOpen} onAbandon={onAbandon} />
      {!isUnknown && (
        <RichTable
          tableType="review-queue"
          rows={rows}
          rowKey={({ reviewCase }) => reviewCase.id}
          rowHeight={ENTITY_ROW_HEIGHT}
          rowRail={railOf}
          isRowDimmed={({ pending }) => pending}
          columns={columns}
          addableColumns={goldenColumns}
          header={{ title: t('review.table.title') }}
          search={{
            placeholder: t('review.table.filterPlaceholder'),
            title: t('review.table.filterInputTitle'),
            fields,
            aliases: QUEUE_ALIASES,
          }}
          rowClick={{
            label: t('review.table.openRow'),
            // The same callback as the banner's resume button: a claimed case and an open one are
            // opened the same way.
            onClick: ({ reviewCase }) => onOpen(reviewCase),
            enabled: () => !disabled,
          }}
          actions={heldCases.length > 0 ? { items: [abandon] } : undefined}
          scroll="box"
          boxHeight="fill"
          loading={isFirstRead}
          refreshing={busy}
          loadMore={{
            hasMore: cursor !== null,
            loading: loading && cases.length > 0,
            onLoadMore,
            label: countText('review.table.loadMore', Math.max(waiting - rows.length, 0)),
          }}
          emptyText={t('review.queue.empty')}
          noMatchText={t('review.table.noMatch')}
          footer={{
            // `shown` is set against all waiting cases, not against the loaded ones: 5 matches
            // among 22 loaded rows still read as 5 of 42.
            summary: ({ shown, filtered }) => {
              const text = [
                t('review.table.showing'),
                formatNumber(shown),
                t('review.table.of'),
                formatNumber(waiting),
                t('review.table.cases', { count: waiting }),
              ].join(' ');
              return filtered ? `${text} · ${t('review.table.filterScope')}` : text;
            },
            hints: [t('review.table.footerOpenHint')],
          }}
        />
      )}
    </>
  );
}

const goldenOf = ({ golden }: QueueRow) => golden ?? undefined;

/**
 * Partial, because the other kinds of impact have no entry and fall back to the faint rail.
 */
const RAILS: Partial<Record<string, string>> = { separate: TONE_COLOR.danger, split: TONE_COLOR.warning };
const FAINT_RAIL = 'color-mix(in srgb, var(--vr-fg-subtle) 40%, transparent)';

function railOf({ stale, impact }: QueueRow): string | undefined {
  // A stale case, or one whose impact isn't known, gets no rail at all, which keeps it apart from
  // the faint rail of a known but milder impact.
  return stale || !impact ? undefined : (RAILS[impact.kind] ?? FAINT_RAIL);
}

/** Before the queue has been read, nobody knows how many cases are waiting: a large profile takes seconds to open. */
function useFigures(rows: readonly QueueRow[], waiting: number | null, hasMore: boolean) {
  const { t } = useTranslation();
  const { formatNumber } = useFormatters();
  const breaking = rows.filter(({ impact }) => impact?.kind === 'split' || impact?.kind === 'separate').length;
  // A pending row has no impact and is missing from `breaking`. With 5 rows of which 2 are pending
  // the count could be too low, so a dash is shown until every row has its facts.
  const isSettled = waiting !== null && rows.every(({ pending }) => !pending);
  const figure = (key: string, value: string, description = `${key}Sub`) => ({
    label: t(`review.stats.${key}`),
    value,
    description: t(`review.stats.${description}`),
  });
  // `Math.max` without arguments gives -Infinity, hence the check for rows. Only loaded rows are
  // compared, so the description changes while there are more to load.
  const oldest = rows.length > 0 ? formatAge(t, Math.max(...rows.map(({ ageMs }) => ageMs))) : '—';
  return [
    { ...figure('toReview', waiting === null ? '—' : formatNumber(waiting)), highlighted: Boolean(waiting) },
    figure('breaking', isSettled ? formatNumber(breaking) : '—'),
    figure('oldest', oldest, hasMore ? 'oldestLoadedSub' : undefined),
  ];
}
