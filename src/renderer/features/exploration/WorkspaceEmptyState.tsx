/*
 * Lays out the search page: the box on top, and below it either the results or the start links and
 * recent searches. The search itself is held by the caller, so each edit of chips or text goes up
 * as one change with params, text and label, and comes back as props. What is kept here is a
 * counter that renews the box. The connection decides which fields, links and headings appear.
 */
import { ListChecks, Upload } from 'lucide-react';
import { useMemo, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { SearchParams } from '../../../shared/entity-engine.ts';
import type { SchemaConfig } from '../../../shared/use-cases.ts';
import { ExternalConnectionNotice } from '../../components/ExternalConnectionNotice.tsx';
import type { PageHeaderSpec } from '../../components/page/PageHeader.tsx';
import { PageLayout } from '../../components/page/PageLayout.tsx';
import { Button } from '../../components/ui/Button.tsx';
import {
  countFilledFields,
  useActiveConnection,
  useConnectionSchemaConfig,
  useConnectionSearchConfig,
} from '../../connection/active-connection.ts';
import { searchLabel } from '../../lib/suggested-search.ts';
import { track } from '../../lib/track.ts';
import { useUsecaseText } from '../../lib/usecase-text.ts';
import { useScreenFileButton } from '../screening/use-screen-file-button.ts';
import { FieldSearchBox } from './FieldSearchBox/FieldSearchBox.tsx';
import { SearchTip } from './recents/SearchTip.tsx';
import { StartCards } from './recents/StartCards.tsx';
import type { TabSearch } from './recents/use-save-recent-search.ts';
import { SearchResults } from './SearchResults.tsx';
import './WorkspaceEmptyState.css';
import { useOpenAndShow } from '../workspace/use-open-and-show.ts';

/**
 * Params and text travel together, so the receiver can replace the whole search at once.
 */
export interface ChangedSearch {
  /** Empty when no chip is left: it stays a search. */
  params: SearchParams;
  text: string;
  /** What its tab is called. */
  label: string;
}

/**
 * The params have three states: null with an empty text is the start page, an empty object is a
 * search whose chips are all gone, and a filled one is a search by fields.
 */
export interface WorkspaceEmptyStateProps {
  /** Null before anything is searched for. */
  params?: SearchParams | null | undefined;
  text?: string | undefined;
  onSearchChange: (search: ChangedSearch) => void;
  onOpenRecent: (entityId: string) => void;
  tabSearch?: TabSearch | undefined;
  onTabSearchChange?: ((tabSearch: TabSearch) => void) | undefined;
}

/** A tab's name is cut long before. */
const MAX_LABEL_LENGTH = 200;

/**
 * One shared object stands for "no chips", so that the params are never null in a reported change.
 */
const NO_PARAMS: SearchParams = {};
const forget = () => {};

/** The search with what it finds; before anything is searched for, what was looked at last. */
export function WorkspaceEmptyState({
  params = null,
  text = '',
  onSearchChange,
  onOpenRecent,
  tabSearch,
  onTabSearchChange = forget,
}: WorkspaceEmptyStateProps) {
  const connection = useActiveConnection();
  const config = useBoxConfig();
  // The box begins anew with a search that wasn't typed into it: what stood there would soon be searched for beside it.
  const [boxRound, setBoxRound] = useState(0);
  // An empty object counts as a search here, so removing the last chip doesn't throw the user back
  // to the start page.
  const isSearch = params !== null || text !== '';
  // The results get null instead of an empty object, as they treat any object as something to
  // search for.
  const chipParams = params && Object.keys(params).length > 0 ? params : null;
  const labelOf = (of: SearchParams | null) => (of && config ? searchLabel(of, config) : '');

  // Empty parts drop out before joining: chips and text give "chips · text", text alone gives just
  // the text with no separator.
  const change = (nextParams: SearchParams, nextText: string) =>
    onSearchChange({
      params: nextParams,
      text: nextText,
      label: [labelOf(nextParams), nextText].filter(Boolean).join(' · ').slice(0, MAX_LABEL_LENGTH),
    });
  // Leaving out the second argument keeps the current text. An explicit empty string clears it, as
  // the default applies to undefined alone.
  const changeParams = (next: SearchParams | null, nextText = text) => {
    // Clearing the chips isn't counted as a run. What is tracked is the kind of connection and the
    // number of filled fields, not their values.
    if (next) {
      track('Search Run', {
        connection: connection.kind === 'external' ? 'external' : 'local',
        fieldCount: countFilledFields(next),
      });
    }
    change(next ?? NO_PARAMS, nextText);
  };

  // useHeader is a hook called within the markup: it must stay outside any condition and no return
  // may come before it.
  return (
    <PageLayout header={useHeader(isSearch)}>
      {config && (
        <FieldSearchBox
          key={boxRound}
          autoFocus
          config={config}
          params={params}
          text={text}
          onParamsChange={changeParams}
          onTextChange={(next) => change(params ?? NO_PARAMS, next)}
        />
      )}
      <ExternalConnectionNotice />
      {!config ? null : isSearch ? (
        <SearchResults
          searchConfig={config}
          params={chipParams}
          text={text}
          onParamsRead={(read) => changeParams(read, '')}
          tabSearch={tabSearch}
          onTabSearchChange={onTabSearchChange}
        />
      ) : (
        <>
          <StartLinks />
          <StartCards
            onOpenEntity={onOpenRecent}
            onSearch={(recent) => {
              // Another key makes React mount a new box, which drops whatever the old one held in
              // its own state.
              setBoxRound(boxRound + 1);
              // A recent search replaces everything, so the text goes too.
              changeParams(recent, '');
            }}
          />
          <SearchTip />
        </>
      )}
    </PageLayout>
  );
}

/** The fields that the box offers. The local engine takes a source along, and never searches by it. */
function useBoxConfig(): SchemaConfig | null {
  const { kind } = useActiveConnection();
  const config = useConnectionSearchConfig();
  // The filtered copy is memoized: without that, each render would hand the box and the results a
  // new schema object.
  return useMemo(
    () =>
      config && kind === 'local' ? { ...config, fields: config.fields.filter(({ id }) => id !== 'source') } : config,
    [config, kind],
  );
}

function useHeader(isSearch: boolean): PageHeaderSpec {
  const { t } = useTranslation();
  const { kind } = useActiveConnection();
  const config = useConnectionSchemaConfig();
  // The fallbacks let the hooks run while no schema is known yet.
  const { useCaseNoun } = useUsecaseText(config?.id ?? 'custom');
  const useCase = useCaseNoun(config?.label ?? '');
  // Called before the early return below, since hooks must run in the same order on each render,
  // though the button appears just in the header of a search.
  const screenFile = useScreenFileButton();
  const overline = t('exploration.workspace.fieldSearch.kicker');
  const isLocal = kind === 'local';
  if (!isSearch) {
    return {
      overline,
      title: t('exploration.workspace.emptyHeading'),
      description: t(isLocal ? 'exploration.workspace.emptyLead' : 'external.empty.lead'),
    };
  }
  return {
    overline,
    title: isLocal && config ? t('exploration.search.heading', { useCase }) : t('external.search.heading'),
    description: t(isLocal ? 'exploration.search.description' : 'external.search.description'),
    ...(screenFile && { action: { kind: 'default', buttons: [screenFile] } }),
  };
}

/**
 * Screening is offered for both kinds of connection, but waits until an external one is ready.
 * Import appears for the local engine alone.
 */
function StartLinks() {
  const { t } = useTranslation();
  const connection = useActiveConnection();
  const openAndShow = useOpenAndShow();
  return (
    <div className="vr-start-links">
      <Button
        variant="outline"
        size="sm"
        disabled={connection.kind === 'external' && !connection.ready}
        onClick={() => openAndShow(({ openScreeningTab }) => openScreeningTab())}
      >
        <ListChecks aria-hidden />
        {t('exploration.workspace.newScreening')}
      </Button>
      {connection.kind === 'local' && (
        <Button
          variant="outline"
          size="sm"
          onClick={() => openAndShow(({ openBatchImportTab }) => openBatchImportTab())}
        >
          <Upload aria-hidden />
          {t('exploration.workspace.newImport')}
        </Button>
      )}
    </div>
  );
}
