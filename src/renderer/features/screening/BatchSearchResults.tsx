/*
 * Shows the results of a run: notices, the diagram card and the table of rows. The filter is the
 * hub that joins them: picks in the diagrams change it, `useRunRows` derives the rows and views
 * from it, and these feed the table and, if the user wants so, the diagrams. The component holds
 * the diagram mode and that choice itself. Both start from initial values, so another run needs a
 * new mount.
 */
import { useMemo, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { BatchSearchMetadata, BatchSearchResult } from '../../../shared/batch-search.ts';
import type { SchemaConfig } from '../../../shared/use-cases.ts';
import { PageLayout } from '../../components/page/PageLayout.tsx';
import { Notice } from '../../components/ui/Notice.tsx';
import { ViewState } from '../../components/ui/ViewState.tsx';
import { useRuleDescriptions } from '../../connection/use-rule-descriptions.ts';
import { useCountText } from '../../providers/use-count-text.ts';
import { BatchSearchChart, type ChartMode } from './BatchSearchChart.tsx';
import { EndAgentSearch } from './EndAgentSearch.tsx';
import './BatchSearchResults.css';
import { withEntityPicked, withStatusPicked } from './quick-filters.ts';
import { useJsonExport } from './run-file.ts';
import { runRuleCodes } from './run-rule-codes.ts';
import { ScreeningResultsTable } from './ScreeningResultsTable.tsx';
import { StopNotice } from './StopNotice.tsx';
import { screenedRows } from './status-slices.ts';
import { type ListActions, useResultsHeader } from './use-results-header.tsx';
import { useRowFilter } from './use-row-filter.ts';
import { useRunRows } from './use-run-rows.ts';

export interface BatchSearchResultsProps {
  result: BatchSearchResult;
  config: SchemaConfig;
  /**
   * Left undefined when the results can't be run again as a list; then the button that ends an
   * agent's search is left out too.
   */
  listActions: ListActions | undefined;
  /** Why nothing could follow the results. */
  error: string | undefined;
  /** The search of an agent that stands in their way. */
  agentRunId: string | undefined;
  initialMode?: ChartMode | undefined;
  /** Left out, the table opens on the changed rows when there are some. */
  initialChangesOnly?: boolean | undefined;
}

/** What a run has found. */
export function BatchSearchResults(props: BatchSearchResultsProps) {
  const { config, listActions, initialMode = 'overview', initialChangesOnly } = props;
  const { metadata, summary, notKept } = props.result;
  const { t } = useTranslation();
  const descriptions = useRuleDescriptions(config.id);
  // Memoised so that the table gets the same object until the rules or their descriptions change.
  const rules = useMemo(() => ({ codes: runRuleCodes(summary.rules), descriptions }), [summary.rules, descriptions]);
  // `initialMode` is read on mount only. The parent keys this component by run id, which makes a
  // new run start from it again.
  const [mode, setMode] = useState<ChartMode>(initialMode);
  // Matters only while a filter is set; without one, the diagrams cover the run either way.
  const [appliesToDiagrams, setAppliesToDiagrams] = useState(true);
  const { filter, changeFilter, changedRows } = useRowFilter(metadata, initialChangesOnly);
  const found = useRunRows(metadata, filter);
  const jsonExport = useJsonExport(metadata);
  const header = useResultsHeader(metadata, listActions, jsonExport);
  const description = useMetaLine(metadata);

  // One notice serves both sources, and a failed export hides an error from loading rows. Either
  // one also keeps the loading state from showing.
  const error = jsonExport.error ?? found.error;
  // Without filters the answer is 'run', whatever the switch says. With filters, the switch
  // decides between 'filtered-rows' and 'run-despite-filters'.
  const covers = !found.isFiltered ? 'run' : appliesToDiagrams ? 'filtered-rows' : 'run-despite-filters';
  // The filtered view is charted only when the diagrams follow the filters. Both other cases chart
  // the view of the whole run, and the caption tells them apart. The chart is left out while the
  // chosen view isn't there yet.
  const charted = covers === 'filtered-rows' ? found.view : found.runView;
  return (
    <PageLayout header={header}>
      <StopNotice metadata={metadata} />
      {notKept !== undefined && <Notice>{t('batchSearch.results.notKept', { detail: notKept })}</Notice>}
      {props.error !== undefined && (
        <Notice>
          <span className="vr-search-refusal">
            {props.error}
            {props.agentRunId && listActions && (
              <EndAgentSearch runId={props.agentRunId} onEnded={listActions.onRunAgain} />
            )}
          </span>
        </Notice>
      )}
      {error !== null && <Notice>{error}</Notice>}
      {charted && (
        <BatchSearchChart
          {...charted}
          mode={mode}
          onModeChange={setMode}
          isPartial={metadata.outcome !== 'complete'}
          covers={covers}
          onPickStatus={(status) => changeFilter(({ chips }) => ({ chips: withStatusPicked(chips, status) }))}
          onPickEntity={(entityId) => changeFilter(({ chips }) => ({ chips: withEntityPicked(chips, entityId) }))}
        />
      )}
      {!found.view && error === null && <ViewState kind="loading">{t('ui.richTable.loading')}</ViewState>}
      {filter && found.view && (
        <ScreeningResultsTable
          metadata={metadata}
          config={config}
          rules={rules}
          view={found.view}
          rows={found.rows}
          total={found.total}
          description={description}
          isLoadingMore={found.isLoadingMore}
          onLoadMore={found.loadMore}
          filter={filter}
          onFilterChange={(change) => changeFilter(() => change)}
          changedRows={changedRows}
          diagramSwitch={{
            label: t('exploration.records.applyToDiagrams'),
            title: t(`batchSearch.table.${appliesToDiagrams ? 'applyOnTitle' : 'applyOffTitle'}`),
            on: appliesToDiagrams,
            onChange: setAppliesToDiagrams,
          }}
        />
      )}
    </PageLayout>
  );
}

/**
 * Tells the rows of the run and one more figure. For a complete run that is the number of columns,
 * as with 500 rows and 8 columns; for one that ended otherwise it is the number of rows screened,
 * say 120 of the 500.
 */
function useMetaLine({ outcome, counts, input }: BatchSearchMetadata): string {
  const countText = useCountText();
  // The pair is inferred as an array of strings and numbers mixed, hence the cast of `count`
  // further down.
  const [second, count] =
    outcome === 'complete' ? ['metaColumns', input.columns.length] : ['metaScreened', screenedRows(counts)];
  return [
    countText('batchSearch.results.metaRows', counts.rows),
    countText(`batchSearch.results.${second}`, count as number),
  ].join(' · ');
}
