import { CircleCheck, Clock, TriangleAlert } from 'lucide-react';
import { type ReactNode, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { formatEta } from '../../lib/format-eta.ts';
import { progressRate } from '../../lib/progress-rate.ts';
import { useTicker } from '../../lib/use-ticker.ts';
import { useFormatters } from '../../providers/LocaleProvider.tsx';
import { Panel } from '../ui/Panel.tsx';
import { Spinner } from '../ui/Spinner.tsx';
import './RunCard.css';

export interface RunCardProps {
  heading: string;
  state: 'running' | 'complete' | 'complete-with-failures' | 'failed';
  /** Left out, it isn't known or doesn't matter. */
  percent?: number | undefined;
  /** From the status line on. */
  children: ReactNode;
}

/** How a long job over many rows goes. */
export function RunCard({ heading, state, percent, children }: RunCardProps) {
  const { formatNumber } = useFormatters();
  return (
    <Panel padding="none">
      <div className="vr-run-card">
        <h2>
          {state === 'running' ? (
            <Spinner size={16} />
          ) : state === 'failed' ? (
            <TriangleAlert size={18} aria-hidden data-tone="error" />
          ) : (
            <CircleCheck size={18} aria-hidden data-tone={state === 'complete' ? 'success' : undefined} />
          )}
          {heading}
          {percent !== undefined && <b>{formatNumber(percent / 100, { style: 'percent' })}</b>}
        </h2>
        {children}
      </div>
    </Panel>
  );
}

/** How fast the job is, and how long it will still take. */
export function RunClock({ note, secondsLeft }: { note: string; secondsLeft?: number | null | undefined }) {
  const { t } = useTranslation();
  return (
    <p className="vr-run-card-clock">
      <Clock size={14} aria-hidden />
      {note}
      {!!secondsLeft && <span>{t('batch.run.footer.etaRemaining', { eta: formatEta(t, secondsLeft) })}</span>}
    </p>
  );
}

export interface RateClockProps {
  processed: number;
  total: number;
  /** Stands there until a rate is known. */
  note: string;
  rateText: (perSecond: number) => string;
}

/** There as long as rows are worked on, so that its first moment is where the rate begins. */
export function RateClock({ processed, total, note, rateText }: RateClockProps) {
  const [start] = useState(() => ({ atMs: Date.now(), processed }));
  useTicker(1000); // the rate falls while no row gets through
  const rate = progressRate(start, { nowMs: Date.now(), processed, total });
  return rate ? <RunClock note={rateText(rate.perSecond)} secondsLeft={rate.secondsLeft} /> : <RunClock note={note} />;
}
