/*
 * Draws the card of one import run from its counters, phase and failure flags, without state of
 * its own. The step is derived on each render: failure comes first, then finalizing, then
 * completion by the counts, and otherwise the run is importing. The heading, the bar, the status
 * line and the footer rely on the same two predicates, isSettling and isAllSubmitted, so that they
 * agree on where the run is.
 */
import { useTranslation } from 'react-i18next';
import type { UnreadTimes } from '../../../../../shared/ipc-contracts/common.ts';
import { RateClock, RunCard, RunClock } from '../../../../components/run-card/RunCard.tsx';
import { ProgressBar } from '../../../../components/ui/ProgressBar.tsx';
import { formatEta } from '../../../../lib/format-eta.ts';
import { useFormatters } from '../../../../providers/LocaleProvider.tsx';
import { UnreadTimesText } from '../../UnreadTimesText.tsx';
import { ScaleCTA } from './ScaleCTA.tsx';

/**
 * Shorter runs get no ScaleCTA, nor do those that go to an external instance. While the total is
 * still 0 it is absent too.
 */
const CTA_MIN_RECORDS = 100;

export type ImportRunProgressProps = {
  recordsAdded: number;
  /**
   * Counts as processed: the run is through when added and failed together reach the total.
   */
  recordsFailed: number;
  /** 0 while the file is read. */
  totalRecords: number;
  /** Left out for want of capacity. */
  recordsSkipped?: number;
  /**
   * Shown whether or not the run has failed, as a run can complete and still have a first error to
   * tell.
   */
  error: string | null;
  /** The run has ended before its time: nothing moves any more. */
  hasFailed?: boolean;
  /** A dataset holds the records that arrived. */
  isListed?: boolean;
  /**
   * Only 'finalizing' changes the heading; without a phase the counts alone decide.
   */
  phase?: 'parsing' | 'submitting' | 'finalizing';
  /** What the engine thinks that it still needs. */
  finalizingEtaMinutes?: number | null;
  /** The external instance that the records go to. */
  destination?: string | null;
  /** It doesn't answer now. */
  isWaiting?: boolean;
  unreadTimes?: UnreadTimes | undefined;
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
    hasFailed = false,
    isListed = false,
    destination = null,
    isWaiting = false,
    unreadTimes,
  } = props;
  // Has to be known before isComplete: while finalizing, all records may be submitted already, and
  // the counts alone would call the run complete.
  const isFinalizing = isSettling(props);
  const isComplete = !isFinalizing && !hasFailed && isAllSubmitted(props);
  // Of a run that has failed, what counts is how much arrived.
  const done = hasFailed ? recordsAdded : recordsAdded + recordsFailed;
  // With 900 added and 100 failed of 2,000 this gives 50; once the run has failed, only the 900
  // count and it gives 45. A total of 0 gives 0 instead of a division by zero.
  const percent = totalRecords > 0 ? Math.round((done / totalRecords) * 100) : 0;
  // The engine joins what it was sent also when nobody waits for it: who takes the import for failed would repeat it.
  const isUnsettled = hasFailed && isListed && isAllSubmitted(props);
  // A run that failed after its last record was submitted, with a dataset that holds them, gets a
  // heading and a closing note of its own.
  const failure = isUnsettled ? 'unsettled' : 'failed';
  const step = hasFailed ? failure : isFinalizing ? 'finalizing' : isComplete ? 'complete' : 'importing';
  const heading = t(`batch.run.heading.${step}`);
  // Only read when the run is complete.
  const ending = recordsFailed === 0 ? 'complete' : 'complete-with-failures';
  return (
    <>
      <RunCard
        heading={heading}
        state={hasFailed ? 'failed' : isComplete ? ending : 'running'}
        percent={isFinalizing ? undefined : percent}
      >
        <p>
          <StatusLine {...props} />
        </p>
        <ProgressBar
          label={heading}
          percent={isFinalizing ? null : percent}
          tone={isComplete && recordsFailed === 0 ? 'success' : 'brand'}
          shimmer={!isFinalizing && !isComplete && !hasFailed}
        />
        {!isComplete && !hasFailed && <Footer {...props} />}
        {recordsSkipped > 0 && (
          <p className="vr-run-card-note">{t('batch.run.recordsSkipped', { n: formatNumber(recordsSkipped) })}</p>
        )}
        {destination !== null && (
          <p className="vr-run-card-note">
            {t(`batch.run.${isWaiting && !hasFailed ? 'waiting' : 'destination'}`, { profile: destination })}
          </p>
        )}
        {unreadTimes && (
          <p className="vr-run-card-note">
            <UnreadTimesText {...unreadTimes} />
          </p>
        )}
        {error && (
          <p role="alert" className="vr-run-card-error">
            {t('batch.run.firstError', { error })}
          </p>
        )}
        {hasFailed && isListed && (
          <p className="vr-run-card-note">{t(`batch.run.${isUnsettled ? 'allListed' : 'arrivedListed'}`)}</p>
        )}
      </RunCard>
      {destination === null && totalRecords >= CTA_MIN_RECORDS && <ScaleCTA />}
    </>
  );
}

/**
 * The phase may still be 'finalizing' when a run fails, so the failure has to be ruled out here.
 */
const isSettling = ({ phase, hasFailed }: ImportRunProgressProps) => phase === 'finalizing' && !hasFailed;

/**
 * Without the check for 0, a run whose file is still being read would count as complete, since 0
 * >= 0.
 */
const isAllSubmitted = ({ recordsAdded, recordsFailed, totalRecords }: ImportRunProgressProps) =>
  totalRecords > 0 && recordsAdded + recordsFailed >= totalRecords;

/**
 * Puts the counts into words. A failed run gets no sentence of its own here: it reads as submitted
 * or as still resolving, by its counts.
 */
function StatusLine(props: ImportRunProgressProps) {
  const { t } = useTranslation();
  const { formatNumber } = useFormatters();
  const { recordsFailed, finalizingEtaMinutes } = props;
  const added = formatNumber(props.recordsAdded);
  const failed = formatNumber(recordsFailed);
  const failedSuffix = recordsFailed > 0 ? t('batch.run.failedSuffix', { n: failed }) : '';
  // Asked first, because a settling run usually has all its records submitted as well and would be
  // reported as complete below.
  if (isSettling(props)) {
    const base = t('batch.run.status.settling', { n: added, failedSuffix });
    // Null, undefined and 0 all mean that there is no estimate to show.
    if (!finalizingEtaMinutes) return base;
    // The estimate comes in minutes and is passed on times 60: 2 becomes 120.
    return t('batch.run.status.settlingWithEta', { base, eta: formatEta(t, finalizingEtaMinutes * 60) });
  }
  if (isAllSubmitted(props)) {
    return recordsFailed > 0
      ? t('batch.run.status.completeWithFailed', { added, failed })
      : t('batch.run.status.completeSubmitted', { n: added });
  }
  return t('batch.run.status.resolving', { added, total: formatNumber(props.totalRecords), failedSuffix });
}

/**
 * Shown only while the run is neither complete nor failed. It has a plain clock where no rate can
 * be told, and a rate clock while records go through.
 */
function Footer({ phase, finalizingEtaMinutes, recordsAdded, recordsFailed, totalRecords }: ImportRunProgressProps) {
  const { t } = useTranslation();
  const note = t('batch.run.footer.oneAtATime');
  if (phase === 'finalizing') {
    // A missing estimate or 0 is passed on as it is; 1.5 minutes become 90 seconds.
    return <RunClock note={note} secondsLeft={finalizingEtaMinutes && finalizingEtaMinutes * 60} />;
  }
  // With a total of 0 there is nothing to measure progress against.
  if (phase === 'parsing' || totalRecords === 0) return <RunClock note={note} />;
  return (
    <RateClock
      processed={recordsAdded + recordsFailed}
      total={totalRecords}
      note={note}
      rateText={(perSecond) => t('batch.run.footer.rate', { rate: Math.round(perSecond) })}
    />
  );
}
