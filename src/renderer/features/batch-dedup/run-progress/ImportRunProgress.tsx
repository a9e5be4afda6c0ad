/*
 * Shows an import's heading, percentage, status sentence, progress bar and time left, all derived
 * from the counts and the phase in its props. Finalizing comes first wherever a state is chosen,
 * because all records may be counted by then while the run isn't over. The one state kept here is
 * the starting point of the submission rate, which lives as long as its line is mounted.
 */
import { CircleCheck, Clock, TriangleAlert } from 'lucide-react';
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { useFormatters } from '../../../app/LocaleProvider.tsx';
import { Panel } from '../../../components/ui/Panel.tsx';
import { ProgressBar } from '../../../components/ui/ProgressBar.tsx';
import { Spinner } from '../../../components/ui/Spinner.tsx';
import { formatEta } from '../../../lib/format-eta.ts';
import { useTicker } from '../../../lib/use-ticker.ts';
import './ImportRunProgress.css';
import { ScaleCTA } from './ScaleCTA.tsx';
import { submissionRate } from './submission-rate.ts';

/**
 * From this total on, the scale call to action appears below the panel, unless the caller hides
 * it.
 */
const CTA_MIN_RECORDS = 100;

export type ImportRunProgressProps = {
  recordsAdded: number;
  recordsFailed: number;
  /** 0 while the file is read. */
  totalRecords: number;
  /** Left out for want of capacity. */
  recordsSkipped?: number;
  /**
   * Shown whenever it is set, whether or not the run has ended early.
   */
  error: string | null;
  /** The run has ended before its time: nothing moves any more. */
  hasFailed?: boolean;
  /**
   * Left out, it counts as submitting.
   */
  phase?: 'submitting' | 'finalizing';
  /** What the engine thinks that it still needs. */
  finalizingEtaMinutes?: number | null;
  hideScaleCta?: boolean;
};

/** How an import goes, and how it went. */
export function ImportRunProgress(props: ImportRunProgressProps) {
  const { t } = useTranslation();
  const { formatNumber } = useFormatters();
  const {
    recordsAdded,
    recordsFailed,
    totalRecords,
    recordsSkipped = 0,
    error,
    hasFailed,
    hideScaleCta = false,
  } = props;
  const isFinalizing = props.phase === 'finalizing';
  // Full counts aren't enough: while the phase is finalizing, the heading and the icon must not
  // say that the import is complete.
  const isComplete = !isFinalizing && isAllSubmitted(props);
  // Failed records count as processed, so the bar can reach its end despite them: 150 added and 30
  // failed of 200 are 90%. A total of 0 gives 0 instead of a division by zero.
  const percent = totalRecords > 0 ? Math.round(((recordsAdded + recordsFailed) / totalRecords) * 100) : 0;
  const heading = t(`batch.run.heading.${isFinalizing ? 'finalizing' : isComplete ? 'complete' : 'importing'}`);
  return (
    <>
      <Panel padding="none">
        <div className="vr-import-run">
          <h2>
            {hasFailed ? (
              <TriangleAlert size={18} aria-hidden data-tone="error" />
            ) : isComplete ? (
              <CircleCheck size={18} aria-hidden data-tone={recordsFailed === 0 ? 'success' : undefined} />
            ) : (
              <Spinner size={16} />
            )}
            {heading}
            {!isFinalizing && <b>{percent}%</b>}
          </h2>
          <p>
            <StatusLine {...props} />
          </p>
          <ProgressBar
            label={heading}
            percent={isFinalizing && !hasFailed ? null : percent}
            tone={isComplete && recordsFailed === 0 ? 'success' : 'brand'}
            shimmer={!isFinalizing && !isComplete && !hasFailed}
          />
          {!isComplete && !hasFailed && <Footer {...props} />}
          {recordsSkipped > 0 && (
            <p className="vr-import-run-skipped">
              {t('batch.run.recordsSkipped', { n: formatNumber(recordsSkipped) })}
            </p>
          )}
          {error && (
            <p role="alert" className="vr-import-run-error">
              {t('batch.run.firstError', { error })}
            </p>
          )}
        </div>
      </Panel>
      {!hideScaleCta && totalRecords >= CTA_MIN_RECORDS && <ScaleCTA />}
    </>
  );
}

/**
 * A total of 0 means that the file is still being read, so it must not pass for a finished import
 * although 0 >= 0.
 */
const isAllSubmitted = ({ recordsAdded, recordsFailed, totalRecords }: ImportRunProgressProps) =>
  totalRecords > 0 && recordsAdded + recordsFailed >= totalRecords;

function StatusLine(props: ImportRunProgressProps) {
  const { t } = useTranslation();
  const { formatNumber } = useFormatters();
  const { recordsAdded, recordsFailed, totalRecords, finalizingEtaMinutes } = props;
  const failedSuffix = recordsFailed > 0 ? t('batch.run.failedSuffix', { n: recordsFailed }) : '';
  // Checked before the counts, which may already be full in this phase and would lead to the
  // sentence for a complete import.
  if (props.phase === 'finalizing') {
    const base = t('batch.run.status.settling', { n: recordsAdded, failedSuffix });
    if (!finalizingEtaMinutes) return base;
    return t('batch.run.status.settlingWithEta', { base, eta: formatEta(t, finalizingEtaMinutes * 60) });
  }
  if (isAllSubmitted(props)) {
    return recordsFailed > 0
      ? t('batch.run.status.completeWithFailed', { added: recordsAdded, failed: recordsFailed })
      : t('batch.run.status.completeSubmitted', { n: recordsAdded });
  }
  const [added, total] = [recordsAdded, totalRecords].map((count) => formatNumber(count));
  return t('batch.run.status.resolving', { added, total, failedSuffix });
}

function Footer(props: ImportRunProgressProps) {
  const { t } = useTranslation();
  const { phase, finalizingEtaMinutes, recordsAdded, recordsFailed, totalRecords } = props;
  // The time left comes from the engine in this phase, no longer from the submission rate.
  if (phase === 'finalizing') {
    return (
      <FooterLine
        note={t('batch.run.footer.oneAtATime')}
        secondsLeft={finalizingEtaMinutes && finalizingEtaMinutes * 60}
      />
    );
  }
  // The rate line must not be mounted before the total is known, or the time spent on reading the
  // file would count towards its rate.
  if (totalRecords === 0) return <FooterLine note={t('batch.run.footer.oneAtATime')} />;
  return <RateLine processed={recordsAdded + recordsFailed} total={totalRecords} />;
}

/** There as long as records are submitted, so that its first moment is where the rate begins. */
function RateLine({ processed, total }: { processed: number; total: number }) {
  const { t } = useTranslation();
  // The initializer runs on mount alone, so later renders compare with the same moment. Records
  // processed by then are kept as the baseline: a line mounted at 40 records can tell them from
  // those that follow.
  const [start] = useState(() => ({ atMs: Date.now(), processed }));
  useTicker(1000); // the rate falls while no record gets through
  const rate = submissionRate(start, { nowMs: Date.now(), processed, total });
  // Without a rate there is no time left to show either, so the general note takes its place.
  if (!rate) return <FooterLine note={t('batch.run.footer.oneAtATime')} />;
  return (
    <FooterLine
      note={t('batch.run.footer.rate', { rate: Math.round(rate.perSecond) })}
      secondsLeft={rate.secondsLeft}
    />
  );
}

/**
 * The double negation turns 0 into false, since React would print a bare 0. Null and undefined
 * leave the time out as well.
 */
function FooterLine({ note, secondsLeft }: { note: string; secondsLeft?: number | null | undefined }) {
  const { t } = useTranslation();
  return (
    <p className="vr-import-run-clock">
      <Clock size={14} aria-hidden />
      {note}
      {!!secondsLeft && <span>{t('batch.run.footer.etaRemaining', { eta: formatEta(t, secondsLeft) })}</span>}
    </p>
  );
}
