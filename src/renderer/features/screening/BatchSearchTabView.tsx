/*
 * Renders a screening tab according to the step in which its stored state stands. The state lives
 * in `searchTabs` under the tab's id; the views read it and call the actions from `useSearchSteps`
 * or `cancelRun`. A tab in the step 'new' is opened by an effect and shows a loading view
 * meanwhile. Upload, mapping and running share a page with step tiles, while results and list
 * updates bring their own views.
 */
import { type ReactNode, useEffect, useEffectEvent } from 'react';
import { useTranslation } from 'react-i18next';
import { fileStem, humanizeName } from '../../../shared/file-names.ts';
import type { SchemaConfig } from '../../../shared/use-cases.ts';
import { ExternalConnectionNotice } from '../../components/ExternalConnectionNotice.tsx';
import type { HeaderAction } from '../../components/page/header-action.ts';
import { PageLayout } from '../../components/page/PageLayout.tsx';
import { StepTiles } from '../../components/StepTiles.tsx';
import { Notice } from '../../components/ui/Notice.tsx';
import { ViewState } from '../../components/ui/ViewState.tsx';
import { useConnectionSchemaConfig, useConnectionSearchConfig } from '../../connection/active-connection.ts';
import { useStored } from '../../lib/keyed-store.ts';
import { useUsecaseText } from '../../lib/usecase-text.ts';
import { BatchSearchResults } from './BatchSearchResults.tsx';
import { BatchSearchRunProgress } from './BatchSearchRunProgress.tsx';
import { ListUpdate } from './ListUpdate.tsx';
import { MappingStep } from './MappingStep.tsx';
import { QueryFileUpload } from './QueryFileUpload.tsx';
import { cancelRun } from './run-search.ts';
import { type SearchTabState, searchTabs } from './search-tabs.ts';
import { type SearchTab, useSearchSteps } from './use-search-steps.ts';

/** Screens a file: choose it, map its columns, watch the run, see what it found. */
export function BatchSearchTabView({ tab }: { tab: SearchTab }) {
  const { t } = useTranslation();
  const config = useConnectionSchemaConfig();
  const searchConfig = useConnectionSearchConfig();
  // Both configs must be there before `Screening` is mounted, so its hooks can rely on them.
  // Otherwise a page with the connection notice stands in.
  if (config && searchConfig) return <Screening tab={tab} config={config} searchConfig={searchConfig} />;
  return (
    <PageLayout header={{ overline: t('batchSearch.kicker'), title: t('batchSearch.heading') }}>
      <ExternalConnectionNotice />
    </PageLayout>
  );
}

function Screening({
  tab,
  config,
  searchConfig,
}: {
  tab: SearchTab;
  config: SchemaConfig;
  searchConfig: SchemaConfig;
}) {
  const { t } = useTranslation();
  const state = useStored(searchTabs, tab.id);
  const steps = useSearchSteps(tab, searchConfig);
  const isNew = state.step === 'new';
  // An effect event sees the latest state and steps without being a dependency, so the effect
  // below doesn't run again when these change. The step is tested once more because `file` can be
  // read only from a state narrowed to 'new'.
  const open = useEffectEvent(() => steps.open(state.step === 'new' ? state.file : undefined));
  // Opens the tab on mount if it is new, and again if it ever returns to that step.
  useEffect(() => {
    if (isNew) open();
  }, [isNew]);

  switch (state.step) {
    case 'new':
    case 'opening':
      return <ViewState kind="loading">{t('batchSearch.run.reading')}</ViewState>;
    case 'update':
      return <ListUpdate state={state} steps={steps} />;
    case 'results': {
      // Actions on a list are offered only if the run came from one that isn't gone; results of a
      // file get none. The run id as key resets the view's own state, such as its mode, when
      // another run takes its place.
      const { runId, list } = state.result.metadata;
      return (
        <BatchSearchResults
          key={runId}
          result={state.result}
          config={config}
          initialMode={tab.listDiagram}
          initialChangesOnly={tab.listChangesOnly}
          error={state.error}
          agentRunId={state.agentRunId}
          listActions={
            list && !state.isListGone
              ? {
                  onRunAgain: () => steps.runListAgain({ id: list.listId, name: list.name }),
                  // `void` drops the result on purpose, since the callback has nothing to wait
                  // for.
                  onUpdate: () => void steps.openUpdate({ id: list.listId, name: list.name }),
                }
              : undefined
          }
        />
      );
    }
    case 'upload':
      return (
        <Step state={state} config={config}>
          {state.error !== null && <Notice>{state.error}</Notice>}
          <QueryFileUpload onFile={steps.acceptFile} />
        </Step>
      );
    // The only step that offers to start over. The file path is the key, so choosing another file
    // mounts the mapping afresh. `MappingStep` works on the search config, whereas the page around
    // it describes the connection's schema config.
    case 'mapping':
      return (
        <Step state={state} config={config} onStartOver={steps.startOver}>
          <MappingStep key={state.draft.file.filePath} tab={tab} state={state} steps={steps} config={searchConfig} />
        </Step>
      );
    // Retrying depends on the kind of job: a list is run again by its id and name, whereas a file
    // goes back to the mapping with the draft it was started from.
    case 'running': {
      const { run } = state;
      const { job } = run;
      return (
        <Step state={state} config={config}>
          <BatchSearchRunProgress
            key={run.id}
            run={run}
            onCancel={() => cancelRun(tab.id, run.id)}
            onRetry={() =>
              job.kind === 'list' ? steps.runListAgain({ id: job.listId, name: job.name }) : steps.map(job.draft)
            }
          />
        </Step>
      );
    }
  }
}

/**
 * The order is that of the tiles, and the index of a step marks the current one: 'mapping' is 1.
 * The type of `StepProps` is derived from this list too, so only states of these steps can be
 * given to `Step`.
 */
const STEPS = ['upload', 'mapping', 'running'] as const;

interface StepProps {
  state: Extract<SearchTabState, { step: (typeof STEPS)[number] }>;
  config: SchemaConfig;
  onStartOver?: () => void;
  children: ReactNode;
}

/** The page of a step, under what is screened and how far it is. */
function Step({ state, config, onStartOver, children }: StepProps) {
  const { t } = useTranslation();
  const { useCaseNoun } = useUsecaseText(config.id);
  // Without a callback this stays undefined, and the header is then built with no `action` at all.
  const startOver: HeaderAction | undefined = onStartOver && {
    kind: 'default',
    buttons: [{ label: t('exploration.batchImport.startOver'), onClick: onStartOver }],
  };
  return (
    <PageLayout
      header={{
        overline: t('batchSearch.kicker'),
        title: useStepTitle(state),
        description: t('batchSearch.description', { schema: useCaseNoun(config.label) }),
        ...(startOver && { action: startOver }),
      }}
    >
      <StepTiles
        current={STEPS.indexOf(state.step)}
        steps={STEPS.map((step) => ({
          label: t(`batchSearch.steps.${step}`),
          description: t(`batchSearch.steps.${step}Meta`),
        }))}
      />
      <ExternalConnectionNotice />
      {children}
    </PageLayout>
  );
}

/**
 * The upload step has a general heading, as no file is known yet. The later steps are titled by
 * what is screened: the list's name, or the stem of the file's path, both passed through
 * `humanizeName`. The hook call comes before the early returns, so it runs in every render.
 */
function useStepTitle(state: StepProps['state']): string {
  const { t } = useTranslation();
  const titled = (key: string, name: string) => t(`batchSearch.${key}`, { name: humanizeName(name) });
  if (state.step === 'upload') return t('batchSearch.heading');
  if (state.step === 'mapping') return titled('mappingTitle', fileStem(state.draft.file.filePath));
  const { job } = state.run;
  return titled('resultsTitle', job.kind === 'list' ? job.name : fileStem(job.draft.file.filePath));
}
