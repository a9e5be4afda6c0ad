/*
 * Builds the cards of the start page from the recent entities, recent searches and, for a local
 * connection, the imported datasets. The stored lists are read per storage key while the page is
 * shown, then turned into items with icon, caption, count and click handler. The searches card
 * also takes the entities, because its suggestions are derived from them. All cards go through one
 * helper for their titles and empty texts and are drawn together by RecentCards.
 */
import { useQuery } from '@tanstack/react-query';
import { Building2, Cloud, Database, Search, User } from 'lucide-react';
import { useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import { liveRecordCount } from '../../../../shared/batch-summary.ts';
import type { SearchParams } from '../../../../shared/entity-engine.ts';
import type { BatchHistoryEntry } from '../../../../shared/ipc-contracts/batches.ts';
import type { RecentEntityEntry, RecentSearchEntry } from '../../../../shared/ipc-contracts/recents.ts';
import type { UseCaseId } from '../../../../shared/use-cases.ts';
import {
  countFilledFields,
  useActiveConnection,
  useConnectionSearchConfig,
  useConnectionStorageKey,
} from '../../../connection/active-connection.ts';
import { useRefreshAfterEvents } from '../../../connection/refresh-after-events.ts';
import { vandrelBridge } from '../../../lib/bridge.ts';
import { useWorkspaceTab } from '../../../lib/workspace-tab.ts';
import { useFormatters } from '../../../providers/LocaleProvider.tsx';
import { datasetTitle } from '../../datasets/file-title.ts';
import { useDatasets } from '../../datasets/use-datasets.ts';
import { useOpenAndShow } from '../../workspace/use-open-and-show.ts';
import { type RecentCard, RecentCards, type RecentItem } from './RecentCards.tsx';
import { type SuggestedSearch, suggestedSearches } from './suggested-searches.ts';
import { RECENTS_KEY, useRecordCounts } from './use-record-counts.ts';
import { useSearchCounts } from './use-search-counts.ts';

export interface StartCardsProps {
  onOpenEntity: (entityId: string) => void;
  onSearch: (params: SearchParams) => void;
}

/** What was looked at, searched for and imported last. */
export function StartCards({ onOpenEntity, onSearch }: StartCardsProps) {
  const connection = useActiveConnection();
  const { recentEntity, recents } = vandrelBridge();
  // The queries for the lists and for the record counts all have this key as the first part of
  // theirs.
  useRefreshAfterEvents(RECENTS_KEY);
  const entities = useRecents<RecentEntityEntry>('entities', recentEntity.list);
  const searches = useRecents<RecentSearchEntry>('searches', recents.list);
  // These are hook calls, so they must stay in this order and above the return below.
  const cards = [useEntitiesCard(entities, onOpenEntity), useSearchesCard(searches, entities, onSearch)];
  // Only a local connection has a profile whose datasets can be read. The third card sits in a
  // component of its own because its hooks can't be called on a condition here.
  if (connection.kind !== 'local') return <RecentCards cards={cards} />;
  return <LocalCards cards={cards} profileId={connection.profile.id} useCaseId={connection.profile.useCaseId} />;
}

/**
 * One shared array, so that a list without data stays the same object between renders and doesn't
 * make the memo for the suggestions run again.
 */
const NONE: readonly never[] = [];

/** Read whenever the page is shown. */
function useRecents<Entry>(name: string, list: (storageKey: string) => Promise<Entry[]>): readonly Entry[] {
  const storageKey = useConnectionStorageKey();
  // Outside a workspace tab the page counts as shown. In a hidden tab the query is disabled, and
  // with a stale time of 0 it reads again once the tab is active.
  const isShown = useWorkspaceTab()?.active ?? true;
  const { data } = useQuery({
    queryKey: [RECENTS_KEY, name, storageKey],
    // The query is disabled while the storage key is null; the fallback is there for the type.
    queryFn: () => list(storageKey ?? ''),
    enabled: storageKey !== null && isShown,
    staleTime: 0,
  });
  return data ?? NONE;
}

/** The moment of something, as all cards write it. */
function useMoment(): (time: number) => string {
  const { formatDateTime } = useFormatters();
  return (time) => formatDateTime(time, { dateStyle: 'medium', timeStyle: 'short' });
}

/**
 * The title is a translation key, not finished text. The id has to match an entry under
 * recentEmpty, from which the label and hint of the placeholder rows come.
 */
function useCard(id: string, title: string, icon: RecentItem['icon'], items: readonly RecentItem[]): RecentCard {
  const { t } = useTranslation();
  const text = (key: string) => t(`exploration.workspace.${key}`);
  const empty = { icon, label: text(`recentEmpty.${id}.label`), hint: text(`recentEmpty.${id}.hint`) };
  return { id, title: text(title), items, empty };
}

function useEntitiesCard(entities: readonly RecentEntityEntry[], onOpen: (entityId: string) => void): RecentCard {
  const { t } = useTranslation();
  const { formatNumber } = useFormatters();
  const momentOf = useMoment();
  const connection = useActiveConnection();
  // The company icon needs both a local connection and that use case; line by line, an external
  // connection then overrides it with the cloud.
  const localIcon = connection.kind === 'local' && connection.profile.useCaseId === 'company' ? Building2 : User;
  const icon = connection.kind === 'external' ? Cloud : localIcon;
  const recordCounts = useRecordCounts(entities.map(({ entityId }) => entityId));
  const items = entities.map(({ entityId, displayLabel, openedAt, seeded }): RecentItem => {
    // Undefined until the count has been read, and for an entity that the engine doesn't know. The
    // row then shows no count, whereas a count of 0 would be shown.
    const count = recordCounts.get(entityId);
    return {
      id: entityId,
      icon,
      caption: seeded ? t('exploration.workspace.suggested') : momentOf(openedAt),
      title: displayLabel || entityId,
      isEntity: true,
      detail: entityId,
      fact:
        count === undefined
          ? undefined
          : t('exploration.workspace.recordCount', { count, records: formatNumber(count) }),
      onClick: () => onOpen(entityId),
    };
  });
  return useCard('entities', 'recentlyExplored', icon, items);
}

function useSearchesCard(
  searches: readonly RecentSearchEntry[],
  entities: readonly RecentEntityEntry[],
  onSearch: (params: SearchParams) => void,
): RecentCard {
  const { t } = useTranslation();
  const { formatNumber } = useFormatters();
  const momentOf = useMoment();
  const config = useConnectionSearchConfig();
  // Depends on the identity of both lists and the config, so it runs again when a new list arrives
  // and not at each render.
  const suggested = useMemo(() => suggestedSearches(entities, searches, config), [entities, searches, config]);
  const counts = useSearchCounts(searches, suggested);

  // Passes the number twice: `count` picks the plural form, `n` is the formatted text to show.
  const numberText = (key: string, count: number) =>
    t(`exploration.workspace.${key}`, { count, n: formatNumber(count) });
  // Makes rows for searches that were run and for suggested ones alike. The default for the result
  // count also applies when undefined is passed, so a stored count wins, even 0, and a search
  // without one falls back to the counts looked up by id.
  const itemOf = (
    { id, params, label }: SuggestedSearch,
    caption: string,
    resultCount = counts.get(id),
  ): RecentItem => ({
    id,
    icon: Search,
    caption,
    title: label || t('exploration.workspace.searchFallback'),
    detail: numberText('attributeCount', countFilledFields(params)),
    fact: resultCount === undefined ? undefined : numberText('resultCount', resultCount),
    tooltip: JSON.stringify(params),
    onClick: () => onSearch(params),
  });
  // A saved search has the id, params and label that a suggestion has, so it can go through the
  // same function.
  const items = searches.map((search) => itemOf(search, momentOf(search.timestamp), search.resultCount));
  // Suggestions stay apart from the items, so they neither raise the common row count nor bring up
  // the button for more.
  return {
    ...useCard('searches', 'recentSearches', Search, items),
    suggestions: suggested.map((search) => itemOf(search, t('exploration.workspace.suggested'))),
  };
}

function LocalCards({
  cards,
  profileId,
  useCaseId,
}: {
  cards: readonly RecentCard[];
  profileId: string;
  useCaseId: UseCaseId;
}) {
  // Reads the datasets here, so the query exists only while a local connection is shown.
  const { datasets } = useDatasets(profileId, useCaseId);
  return <RecentCards cards={[...cards, useImportsCard(datasets)]} />;
}

/**
 * Makes one row per dataset. Without a file name the title is a general text and the detail line
 * is left out.
 */
function useImportsCard(datasets: readonly BatchHistoryEntry[]): RecentCard {
  const { t } = useTranslation();
  const { formatNumber } = useFormatters();
  const momentOf = useMoment();
  const openAndShow = useOpenAndShow();
  const items = datasets.map((entry): RecentItem => {
    const { id, fileName, useCaseId, completedAt } = entry;
    const count = liveRecordCount(entry);
    return {
      id,
      icon: Database,
      caption: momentOf(completedAt),
      title: fileName ? datasetTitle(entry) : t('exploration.workspace.unnamed'),
      detail: fileName,
      fact: t('exploration.workspace.rowsCount', { count, rows: formatNumber(count) }),
      // The click hands over the use case and file name along with the id, as the entry has them
      // at hand.
      onClick: () => openAndShow(({ openBatchTab }) => openBatchTab(id, { useCaseId, fileName })),
    };
  });
  return useCard('imports', 'recentImports', Database, items);
}
