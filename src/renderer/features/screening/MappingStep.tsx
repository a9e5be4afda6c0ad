/*
 * Lets the user map the columns of a file to search fields and starts the search. The draft is
 * held outside: each edit of mapping, rule set or rows goes out through steps.map and comes back
 * in the state. A preflight of file, mapping and rule set yields issues, which appear as notices
 * and can block the confirmation. A tab marked autoRun confirms itself once its check is ready,
 * and a file that matches a stored list can turn the tab into an update of that list.
 */
import { useQuery } from '@tanstack/react-query';
import { useEffect, useEffectEvent } from 'react';
import { useTranslation } from 'react-i18next';
import { type BatchSearchIssue, hasBlockingIssue } from '../../../shared/batch-search-preflight.ts';
import type { SchemaConfig } from '../../../shared/use-cases.ts';
import type { MappingNotice } from '../../components/mapping-table/MappingTable.tsx';
import { useIsExternal } from '../../connection/active-connection.ts';
import { vandrelBridge } from '../../lib/bridge.ts';
import { EACH_VISIT } from '../../lib/query-options.ts';
import { mappedFields } from '../datasets/import/mapping-confirm/column-mapping.ts';
import { MappingConfirm } from '../datasets/import/mapping-confirm/MappingConfirm.tsx';
import { useOpenAndShow } from '../workspace/use-open-and-show.ts';
import { BatchSearchIssues } from './BatchSearchIssues.tsx';
import { KnownFormatRows } from './KnownFormatRows.tsx';
import { OptionSelect } from './OptionSelect.tsx';
import { type SearchDraft, type SearchTabState, updateOf } from './search-tabs.ts';
import { UpdateMatchButton } from './UpdateMatchButton.tsx';
import { usePreflight } from './use-preflight.ts';
import { DEFAULT_RULE_SET, type SearchSteps, type SearchTab } from './use-search-steps.ts';

export interface MappingStepProps {
  tab: SearchTab;
  state: Extract<SearchTabState, { step: 'mapping' }>;
  steps: SearchSteps;
  /** The fields that can be searched by. */
  config: SchemaConfig;
}

/** By which columns a file is searched, and what is to be said about that before it runs. */
export function MappingStep({ tab, state, steps, config }: MappingStepProps) {
  const isExternal = useIsExternal();
  const openAndShow = useOpenAndShow();
  const { draft } = state;
  const { file, suggestion, mapping, ruleSet } = draft;
  // Hands on a whole draft, so a new rule set keeps the mapping and the row filter.
  const change = (changed: Partial<SearchDraft>) => steps.map({ ...draft, ...changed });
  const { issues, isCurrent, error: preflightError } = usePreflight(file.filePath, mapping, ruleSet);
  // An error in the state hides one from the preflight, as the notice has room for one.
  const error = state.error ?? preflightError;

  // A tab may start by itself only when the preflight is current and at least one column is
  // mapped. Without the first, it would decide on issues that aren't up to date.
  const isReady = tab.autoRun === true && isCurrent && mappedFields(mapping).length > 0;
  // The wish to run is ended first and in either case, so it can't fire again later. If an issue
  // blocks the run, the user stays on this step and sees why.
  const runUnasked = useEffectEvent(() => {
    steps.endAutoRun();
    if (!hasBlockingIssue(issues)) steps.runDraft({ ...draft, isOwnMapping: true });
  });
  // Only isReady triggers this, so later edits of the draft don't. The effect event still reads
  // the latest issues and draft.
  useEffect(() => {
    if (isReady) runUnasked();
  }, [isReady]);

  const isBlocking = ({ severity }: BatchSearchIssue) => severity === 'blocking';
  const others = issues.filter((issue) => !isBlocking(issue));
  // Blocking issues and errors go into a red notice, the others into a neutral one. A recognised
  // format gets the neutral notice even without issues. An entry whose condition fails is false
  // and is filtered out before it is passed on.
  const notices: (MappingNotice | false)[] = [
    (others.length > 0 || suggestion !== undefined) && {
      key: 'findings',
      tone: 'neutral',
      content: <BatchSearchIssues issues={others} format={suggestion?.format.name} config={config} />,
    },
    (hasBlockingIssue(issues) || error !== null) && {
      key: 'obstacles',
      tone: 'danger',
      content: <BatchSearchIssues issues={issues.filter(isBlocking)} error={error} config={config} />,
    },
  ];

  // The mapping is passed as initialMapping once the user has changed it and as suggestedMapping
  // before that, never as both.
  return (
    <MappingConfirm
      mode="search"
      fileHeader={file}
      config={config}
      external={isExternal}
      {...(draft.isOwnMapping ? { initialMapping: mapping } : { suggestedMapping: mapping })}
      onMappingChange={(next) => change({ mapping: next, isOwnMapping: true })}
      onConfirm={(confirmed) => steps.runDraft({ ...draft, mapping: confirmed, isOwnMapping: true })}
      confirmDisabled={state.isStarting || hasBlockingIssue(issues)}
      onBack={() =>
        openAndShow(({ openScreeningTab, closeTabById }) => {
          // This tab is closed only after the screening tab has been opened.
          openScreeningTab();
          closeTabById(tab.id);
        })
      }
      notices={notices.filter((notice) => notice !== false)}
      footerSlot={
        <>
          {suggestion && (
            <KnownFormatRows
              suggestion={suggestion}
              rowFilter={draft.rowFilter}
              onChange={(rowFilter) => change({ rowFilter })}
            />
          )}
          <RuleSetSelect value={ruleSet} onChange={(next) => change({ ruleSet: next })} />
          <UpdateMatchButton
            file={file}
            onUpdate={({ list, rows }) =>
              steps.show({ ...updateOf(list), newer: { file, preview: { columnsChanged: false, rows } } })
            }
          />
        </>
      }
    />
  );
}

function RuleSetSelect({ value, onChange }: { value: string; onChange: (ruleSet: string) => void }) {
  const { t } = useTranslation();
  const { data: plan } = useQuery({
    queryKey: ['screening-plan'],
    queryFn: () => vandrelBridge().batchSearch.plan(),
    ...EACH_VISIT,
  });
  // Until the plan has arrived, the default rule set is the only option, so the select isn't
  // empty.
  const names = plan?.ruleSets.map(({ name }) => name) ?? [DEFAULT_RULE_SET];
  // The comparison with false matters: while the plan is unknown, the select isn't locked and no
  // title claims that it is.
  const isFixed = plan?.canSelectRuleSet === false;
  return (
    <OptionSelect
      label={t('batchSearch.mapping.ruleSet')}
      title={isFixed ? t('batchSearch.mapping.ruleSetFixed') : undefined}
      disabled={isFixed}
      options={names.map((name) => ({ value: name, label: name }))}
      value={value}
      onChange={onChange}
    />
  );
}
