/*
 * Leads through a run in three steps, which useAutoResolveRun holds as state.at: configure,
 * running and done. The settings and the picked strategy live here and go to the run when it
 * starts; the report comes back in the state and feeds the progress, the tiles and the results.
 * The caller is told when a run begins and ends. Moving between steps replaces the buttons, so
 * double clicks and keyboard focus are dealt with here too.
 */
import { Play } from 'lucide-react';
import { type MouseEventHandler, useEffect, useMemo, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { Dock } from '../../../../components/Dock.tsx';
import { PageLayout } from '../../../../components/page/PageLayout.tsx';
import { Button } from '../../../../components/ui/Button.tsx';
import { ViewState } from '../../../../components/ui/ViewState.tsx';
import type { ReviewActor, ReviewEngine } from '../../../../review/engine.ts';
import { DeskMessages } from '../DeskMessages.tsx';
import { PreviewTable, ResultsTable } from './AutoResolveCasesTable.tsx';
import { AutoResolveProgress } from './AutoResolveProgress.tsx';
import { useReviewAssessor } from './assessment/use-review-assessor.ts';
import { FiltersCard } from './FiltersCard.tsx';
import type { AutoResolveStrategy } from './run/report.ts';
import './ReviewAutoResolveView.css';
import { ResultTiles } from './ResultTiles.tsx';
import { STRATEGY_TEXTS, StrategyTiles } from './StrategyTiles.tsx';
import { type AutoResolveSettings, canRun, DEFAULT_SETTINGS, filtersOf } from './settings.ts';
import { ThresholdsCard } from './ThresholdsCard.tsx';
import { useAutoResolvePreview } from './use-auto-resolve-preview.ts';
import { useAutoResolveRun } from './use-auto-resolve-run.ts';

/**
 * Lies outside the component so that each render passes on the same object.
 */
const CASE_WAITING = { key: 'caseWaiting' } as const;

/** Decides many cases in one run: what to handle and how, the run itself, and what came of it. */
export function ReviewAutoResolveView({
  engine,
  actor,
  isCaseWaiting,
  onRunning,
  onBack,
}: {
  engine: ReviewEngine;
  /**
   * While this is null, a run can't be started, and the button's title says why.
   */
  actor: ReviewActor | null;
  /** A case was asked for during the run, and opens once the reviewer goes back. */
  isCaseWaiting: boolean;
  onRunning: (isRunning: boolean) => void;
  onBack: () => void;
}) {
  const { t } = useTranslation();
  const { state, start, cancel, configure } = useAutoResolveRun(engine, actor);
  useFocusOnPage(state.at);
  const isRunning = state.at === 'running';
  // The cleanup reports the end of a run, and also runs if the view goes away in the middle of
  // one. The caller should pass a stable onRunning: a new function during a run would report false
  // and then true again.
  useEffect(() => {
    if (!isRunning) return;
    onRunning(true);
    return () => onRunning(false);
  }, [isRunning, onRunning]);
  // Kept here rather than in RunSettings, which is gone while a run is going, so the filters are
  // still filled in when the reviewer comes back to them.
  const [settings, setSettings] = useState(DEFAULT_SETTINGS);
  const assessor = useReviewAssessor();
  const canAssess = assessor.available;
  // Undefined until the reviewer picks a tile, which leaves room for a default that depends on the
  // assessor.
  const [picked, setPicked] = useState<AutoResolveStrategy>();
  const wanted = picked ?? 'assess';
  // Worked out on each render instead of being stored: without an assessor, "assess" becomes
  // "keep-all", and it applies again as soon as the assessor is available.
  const strategy = wanted === 'assess' && !canAssess ? 'keep-all' : wanted;

  // The tiles stay in place from running to done, with the progress above them or the results
  // below. If a case is waiting, the last button leads back to the queue, where that case opens,
  // instead of to the filters.
  return (
    <PageLayout
      header={{
        overline: t('review.kicker'),
        title: t('review.auto.heading'),
        description: t('review.auto.description'),
      }}
    >
      {state.at === 'configure' && (
        <>
          <StrategyTiles strategy={strategy} assessor={assessor} onChange={setPicked} />
          <RunSettings
            settings={settings}
            strategy={strategy}
            onChange={(change) => setSettings({ ...settings, ...change })}
            engine={engine}
          />
          <Dock>
            <span className="vr-run-dock-strategy">{t(`${STRATEGY_TEXTS[strategy]}.label`)}</span>
            <Button variant="ghost" size="sm" onClick={onBack}>
              {t('review.auto.backToQueue')}
            </Button>
            <Button
              size="sm"
              disabled={!actor || !canRun(settings)}
              title={actor ? undefined : t('review.auto.run.missingActor')}
              onClick={onFirstClick(() => void start(strategy, settings))}
            >
              <Play aria-hidden />
              {t('review.auto.run.label')}
            </Button>
          </Dock>
        </>
      )}
      {state.at !== 'configure' && (
        <DeskMessages state={{ notice: isCaseWaiting ? CASE_WAITING : null, error: null }} config={engine.config}>
          {state.at === 'running' && <AutoResolveProgress {...state} onCancel={cancel} />}
          <ResultTiles report={state.report} />
          {state.at === 'done' && (
            <>
              <ResultsTable report={state.report} />
              <div className="vr-run-actions">
                <Button variant="outline" size="sm" onClick={onFirstClick(isCaseWaiting ? onBack : configure)}>
                  {t(`review.auto.${isCaseWaiting ? 'backToQueue' : 'backToFilters'}`)}
                </Button>
              </div>
            </>
          )}
        </DeskMessages>
      )}
    </PageLayout>
  );
}

/**
 * "Run" and "Back to Filters" lie in the same place. The second half of a double click is meant for the button that is
 * gone by then, and would start another run or take the results away.
 */
function onFirstClick(act: () => void): MouseEventHandler {
  // A click's detail is its count within a quick series: 1 for the first, 2 for the second, which
  // is dropped. A press by keyboard has 0 and goes through.
  return ({ detail }) => {
    if (detail < 2) act();
  };
}

/** The button that led to a step is gone with the one before: the keys go on from the start of the page. */
function useFocusOnPage(step: string): void {
  // biome-ignore lint/correctness/useExhaustiveDependencies: with each step
  useEffect(() => {
    // Focus falls back to the body when the focused button is removed. If anything else has it,
    // the reviewer has moved on, and it is left there.
    if (document.activeElement !== document.body) return;
    document.querySelector<HTMLElement>('[role="tabpanel"]:not([hidden])')?.focus({ preventScroll: true });
  }, [step]);
}

/**
 * A component of its own so that the preview hook lives only during the configure step, not while
 * a run is going or its results are shown.
 */
function RunSettings({
  settings,
  strategy,
  onChange,
  engine,
}: {
  settings: AutoResolveSettings;
  strategy: AutoResolveStrategy;
  onChange: (change: Partial<AutoResolveSettings>) => void;
  engine: ReviewEngine;
}) {
  const { t } = useTranslation();
  // Kept until the settings change, so picking another strategy hands the preview the same filters
  // object.
  const filters = useMemo(() => filtersOf(settings), [settings]);
  const preview = useAutoResolvePreview(engine, filters);
  return (
    <>
      <FiltersCard settings={settings} onChange={onChange} />
      {strategy === 'assess' && <ThresholdsCard thresholds={settings} onChange={onChange} />}
      {preview.error === null ? (
        <PreviewTable preview={preview} />
      ) : (
        <ViewState kind="error">{t('review.auto.preview.error', { message: preview.error })}</ViewState>
      )}
    </>
  );
}
