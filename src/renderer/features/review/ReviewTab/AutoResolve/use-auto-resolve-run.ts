/*
 * Runs the automatic resolution for a React view and keeps its state. Starting creates an abort
 * controller and a run id, under which the assessments are requested and cancelled. Progress is
 * collected in a variable and copied into the state by a timer, until the final report replaces
 * it. Cancelling only aborts the signal: the state turns to "done" when the run itself has
 * returned.
 */
import { useEffect, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { useBulkWork } from '../../../../connection/use-bulk-work.ts';
import { vandrelBridge } from '../../../../lib/bridge.ts';
import { useFormatters } from '../../../../providers/LocaleProvider.tsx';
import { createLocalReviewEngine, type ReviewActor, type ReviewEngine } from '../../../../review/engine.ts';
import { reasonText } from './result-texts.ts';
import type { AutoResolveReport, AutoResolveStrategy } from './run/report.ts';
import { runAutoResolve } from './run/run.ts';
import { type AutoResolveSettings, filtersOf, maxCasesOf } from './settings.ts';

/** Drawn anew for each case, the page would take as long as the engine. */
const SHOW_EVERY_MS = 100;

export type RunState =
  | { at: 'configure' }
  /** The report is there from the first case on. */
  | { at: 'running'; report: AutoResolveReport | null; maxCases: number; isCanceling: boolean }
  | { at: 'done'; report: AutoResolveReport };

/** One run at a time. It ends with the view. */
export function useAutoResolveRun(engine: ReviewEngine, actor: ReviewActor | null) {
  const { t } = useTranslation();
  const { formatNumber } = useFormatters();
  const [state, setState] = useState<RunState>({ at: 'configure' });
  const bulkWork = useBulkWork();
  const stop = useRef<AbortController>(undefined);
  // The ref is read at unmount and not at mount, so the controller of the latest run is the one
  // aborted.
  useEffect(() => () => stop.current?.abort(), []);

  const start = async (strategy: AutoResolveStrategy, settings: AutoResolveSettings) => {
    const maxCases = maxCasesOf(settings);
    // Without an actor or a usable limit, or during a run, the call does nothing.
    if (!actor || maxCases === null || state.at === 'running') return;
    const { reviewAssessor } = vandrelBridge();
    const runId = crypto.randomUUID();
    stop.current = new AbortController();
    const { signal } = stop.current;
    // Passes the abort on to requests already under way. If that fails, the run still ends, as it
    // checks the signal itself.
    signal.addEventListener('abort', () => reviewAssessor.cancel(runId).catch(() => {}));
    setState({ at: 'running', report: null, maxCases, isCanceling: false });
    let progress: AutoResolveReport | null = null;
    const showing = setInterval(() => {
      // Returning the same object lets React skip the update when no new report has come since the
      // last tick.
      setState((known) =>
        known.at === 'running' && known.report !== progress ? { ...known, report: progress } : known,
      );
    }, SHOW_EVERY_MS);
    const runOn = (reviewed: ReviewEngine) =>
      runAutoResolve({
        engine: reviewed,
        strategy,
        filters: filtersOf(settings),
        maxCases,
        keepAt: settings.keepAt,
        rejectAt: settings.rejectAt,
        initiator: actor,
        assess: (request) => reviewAssessor.assess(runId, request),
        reasonFor: (input) => reasonText(t, formatNumber, input),
        signal,
        onProgress(report) {
          progress = report;
        },
      });
    const { storageKey, config } = engine;
    // A local engine is rebuilt on what `bulkWork` provides, with the same storage key and config,
    // and the whole run happens inside that callback. Other engines are used as they are.
    const report = await (engine.kind === 'local'
      ? bulkWork((bulk) => runOn(createLocalReviewEngine(bulk, storageKey, config.id, config)))
      : runOn(engine));
    clearInterval(showing);
    setState({ at: 'done', report });
  };

  return {
    state,
    start,
    cancel() {
      // The state stays "running" with `isCanceling` set, because a decision that has begun may
      // still finish and belongs in the report.
      stop.current?.abort();
      setState((known) => (known.at === 'running' ? { ...known, isCanceling: true } : known));
    },
    configure: () => setState({ at: 'configure' }),
  };
}
