/*
 * Shows what a search finds, whether it came from chips or from free text. The text search runs
 * first and its stage decides the rest: chips or fields read from the text go to the field search,
 * while an entity found directly becomes a result list of its own. Both routes end in the same
 * table, which also carries the messages for text that failed or couldn't be read. Opening or
 * comparing results marks the search as final before the tab changes.
 */
import type { TFunction } from 'i18next';
import { useTranslation } from 'react-i18next';
import type { SearchParams } from '../../../shared/entity-engine.ts';
import type { SchemaConfig } from '../../../shared/use-cases.ts';
import {
  useActiveConnection,
  useConnectionSchemaConfig,
  useConnectionStorageKey,
} from '../../connection/active-connection.ts';
import { searchLabel } from '../../lib/suggested-search.ts';
import { ResultsTable } from '../lookup/ResultsTable.tsx';
import { useSearchResults } from '../lookup/use-search-results.ts';
import { useOpenAndShow } from '../workspace/use-open-and-show.ts';
import { FieldOffers } from './FieldOffers.tsx';
import { type SearchToSave, useSaveRecentSearch } from './recents/use-save-recent-search.ts';
import { type TextSearch, useTextSearch } from './use-text-search.ts';

/**
 * The two picked members pass through untouched to the hook that saves recent searches.
 */
export interface SearchResultsProps extends Pick<SearchToSave, 'tabSearch' | 'onTabSearchChange'> {
  /** What the search box offers; null while that isn't known. */
  searchConfig: SchemaConfig | null;
  /** The chips; null without any. */
  params: SearchParams | null;
  text: string;
  /** Puts the text into a field. */
  onParamsRead: (params: SearchParams) => void;
}

/** What the chips or the free text find. */
export function SearchResults({ searchConfig, params, text, onParamsRead, ...saved }: SearchResultsProps) {
  const { t } = useTranslation();
  const connection = useActiveConnection();
  const config = useConnectionSchemaConfig();
  const storageKey = useConnectionStorageKey();
  const openAndShow = useOpenAndShow();
  const isReady = connection.kind !== 'none' && connection.ready;
  const textSearch = useTextSearch({
    text,
    chipParams: params,
    config: searchConfig,
    connection: connection.kind,
    isReady,
  });
  // Chips count while the text search is idle, and the fields read from the text once it has read
  // them. In each other stage this is null, so the table takes its rows from the text search
  // instead.
  const searched = textSearch.stage === 'idle' ? params : textSearch.stage === 'read' ? textSearch.params : null;
  const results = useSearchResults(searched);
  // The label stays empty until there is both a search and a schema to name its fields by.
  const markFinal = useSaveRecentSearch({
    params: searched,
    label: searched && searchConfig ? searchLabel(searched, searchConfig) : '',
    total: results.reportedTotal,
    storageKey,
    ...saved,
  });

  // Two schemas are in play: this one, of the connection, lays out the table, while searchConfig
  // names what the box can search by. With neither chips nor text there is nothing to show.
  if (!config || (!searched && textSearch.stage === 'idle')) return null;
  // Nothing has been asked: that it found nothing would be wrong.
  if (!isReady && results.entities.length === 0) return null;
  return (
    <ResultsTable
      config={config}
      queryParams={searched}
      {...(searched ? results : textResults(textSearch))}
      error={textSearch.stage === 'failed' ? { message: failureText(t, textSearch) } : results.error}
      emptyText={
        textSearch.stage === 'unread' ? (
          <span className="vr-unread-text">
            {t(unreadText(textSearch), { value: quoted(text) })}
            {textSearch.reason === 'no-assistant' && (
              <FieldOffers config={searchConfig} params={params} text={text} onChoose={onParamsRead} />
            )}
          </span>
        ) : undefined
      }
      onRetry={searched ? results.retry : textSearch.stage === 'failed' ? textSearch.retry : undefined}
      onLoadMore={results.loadMore}
      onSelect={(entityId) => {
        markFinal();
        openAndShow(({ openEntity }) => openEntity(entityId, 'search_results'));
      }}
      onCompare={(leftId, rightId, names) => {
        markFinal();
        openAndShow(({ openCompareTab }) => openCompareTab(leftId, rightId, names));
      }}
    />
  );
}

/**
 * Missing fields take precedence: notInBuild matters just for the other reason.
 */
function unreadText({ reason, notInBuild }: Extract<TextSearch, { stage: 'unread' }>): string {
  if (reason === 'no-fields') return 'exploration.search.text.noFields';
  return notInBuild ? 'exploration.search.text.nobodysId' : 'exploration.search.text.noAssistant';
}

function failureText(t: TFunction, { code, detail }: Extract<TextSearch, { stage: 'failed' }>): string {
  // There is no default on purpose of the return type: under strict null checks a new code without
  // a case fails to compile. A failed lookup shows its detail as it is, the others a translated
  // text.
  switch (code) {
    case 'lookup-failed':
      return detail;
    case 'unauthorized':
      return t('exploration.search.text.failed.unauthorized');
    case 'rate-limited':
      return t('exploration.search.text.failed.rateLimited');
    case 'unavailable':
      return t('exploration.search.text.failed.unavailable');
    case 'too-large':
      return t('exploration.search.text.failed.tooLarge');
    case 'cancelled':
    case 'failed':
      return t('exploration.search.text.failed.failed', { detail });
  }
}

/**
 * Counted without the "…": a text of 200 characters is shown as 160 and the mark, 161 in all.
 */
const MAX_QUOTED_LENGTH = 160;

/** Enough of the text to know it again: what to do instead stands behind it. */
function quoted(text: string): string {
  const whole = text.trim();
  return whole.length > MAX_QUOTED_LENGTH ? `${whole.slice(0, MAX_QUOTED_LENGTH)}…` : whole;
}

/** Free text leads to one entity or to none. */
function textResults(search: TextSearch) {
  // Each stage but "found" gives an empty list with a total of 0; "pending" differs from the rest
  // by its fetching flag.
  const entities = search.stage === 'found' ? [search.entity] : [];
  return {
    entities,
    totalCount: entities.length,
    fetching: search.stage === 'pending',
    fetchingMore: false,
    hasMore: false,
  };
}
