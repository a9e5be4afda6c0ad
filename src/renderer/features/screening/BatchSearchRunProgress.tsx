/*
 * Shows a screening while it runs, or why it didn't start. All figures come from the run's latest
 * progress, with zeros standing in until there is any. An error switches the card to its failed
 * state and replaces the cancel button with the way out that suits the run: ending an agent's
 * search, going back to the mapping, or running the list again.
 */
import { useTranslation } from 'react-i18next';
import { RateClock, RunCard } from '../../components/run-card/RunCard.tsx';
import { Button } from '../../components/ui/Button.tsx';
import { Panel } from '../../components/ui/Panel.tsx';
import { ProgressBar } from '../../components/ui/ProgressBar.tsx';
import { useIsExternal } from '../../connection/active-connection.ts';
import { useFormatters } from '../../providers/LocaleProvider.tsx';
import './BatchSearchRunProgress.css';
import { EndAgentSearch } from './EndAgentSearch.tsx';
import type { SearchRun } from './search-tabs.ts';

export interface BatchSearchRunProgressProps {
  run: SearchRun;
  onCancel: () => void;
  /** What to do when the run couldn't start: look at the file's mapping again, or run a list once more. */
  onRetry: () => void;
}

/** How a screening goes, or why it couldn't start. */
export function BatchSearchRunProgress({ run, onCancel, onRetry }: BatchSearchRunProgressProps) {
  const { t } = useTranslation();
  const { formatNumber } = useFormatters();
  const isExternal = useIsExternal();
  const text = (key: string, values = {}) => t(`batchSearch.run.${key}`, values);
  const { progress, error, isCanceling } = run;
  // Before the first report all counts are zero, which hides the status line and keeps the bar at
  // 0 percent.
  const { total, done, matched, skipped, filtered, errors } = progress ?? NOTHING_DONE;
  // The clock for the rate is mounted only during this phase, so time spent reading isn't part of
  // its life.
  const isSearching = progress?.phase === 'searching' && error === null;
  // The guard avoids dividing zero by zero, which would give NaN. With 45 of 200 rows done, 22.5
  // is rounded to 23.
  const percent = total > 0 ? Math.round((done / total) * 100) : 0;
  // An error outranks a pending cancellation, and that outranks the phase. No progress at all
  // reads the same as the reading phase.
  const heading =
    error !== null
      ? text('notStarted')
      : isCanceling
        ? text('canceling')
        : text(!progress || progress.phase === 'reading' ? 'reading' : 'searching');
  // Skipped and filtered rows count as done but take no search, so they would inflate the rate.
  // With 50 of 200 done, 5 skipped and 10 filtered, 35 were searched, and the clock gets 35 + 150
  // = 185 as its total. The lower bound keeps the count from going negative.
  const searched = Math.max(0, done - skipped - filtered);
  // Slow rates keep up to one decimal, as rounding would distort them most: 3.46 is written with
  // one, 12.4 without.
  const rate = (perSecond: number) => formatNumber(perSecond, { maximumFractionDigits: perSecond >= 10 ? 0 : 1 });
  return (
    <>
      <RunCard
        heading={heading}
        state={error === null ? 'running' : 'failed'}
        percent={error === null ? percent : undefined}
      >
        {total > 0 && (
          <p>
            {text('status', {
              done: formatNumber(done),
              total: formatNumber(total),
              matched: formatNumber(matched),
              skipped: formatNumber(skipped),
            })}
          </p>
        )}
        <ProgressBar label={heading} percent={percent} />
        {isSearching && (
          <RateClock
            processed={searched}
            total={searched + total - done}
            note={text('oneAtATime')}
            rateText={(perSecond) => text(isExternal ? 'rateRemote' : 'rate', { rate: rate(perSecond) })}
          />
        )}
        {errors > 0 && <p className="vr-run-card-note">{text('errors', { n: formatNumber(errors) })}</p>}
        {error !== null && (
          <p role="alert" className="vr-run-card-error">
            {error}
          </p>
        )}
      </RunCard>
      <Panel padding="none">
        <div className="vr-search-run-next">
          {error === null ? (
            <Next hint={text('readOnlyHint')} label={text('cancel')} disabled={isCanceling} onClick={onCancel} />
          ) : run.agentRunId ? (
            <>
              <p>{text('endAgentSearchHint')}</p>
              <EndAgentSearch runId={run.agentRunId} onEnded={onRetry} />
            </>
          ) : run.job.kind === 'file' ? (
            <Next hint={text('backHint')} label={text('backToMapping')} onClick={onRetry} />
          ) : (
            <Next
              hint={t('batchSearch.lists.runAgainHint')}
              label={t('batchSearch.lists.runAgain')}
              onClick={onRetry}
            />
          )}
        </div>
      </Panel>
    </>
  );
}

const NOTHING_DONE = { total: 0, done: 0, matched: 0, skipped: 0, filtered: 0, errors: 0 };

interface NextProps {
  hint: string;
  label: string;
  disabled?: boolean;
  onClick: () => void;
}

/**
 * A hint and the button it explains. The caller disables it while a cancellation is under way, so
 * that it can't be asked for twice.
 */
function Next({ hint, label, disabled = false, onClick }: NextProps) {
  return (
    <>
      <p>{hint}</p>
      <Button variant="outline" size="sm" disabled={disabled} onClick={onClick}>
        {label}
      </Button>
    </>
  );
}
