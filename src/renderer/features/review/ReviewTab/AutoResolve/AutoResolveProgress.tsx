/*
 * Shows how far a run has come and lets the reviewer cancel it. The numbers come from the latest
 * report and the limit from the caller, which together give a percentage or, without a limit, only
 * counts.
 */
import { useTranslation } from 'react-i18next';
import { Button } from '../../../../components/ui/Button.tsx';
import { Panel } from '../../../../components/ui/Panel.tsx';
import { ProgressBar } from '../../../../components/ui/ProgressBar.tsx';
import { useFormatters } from '../../../../providers/LocaleProvider.tsx';
import type { AutoResolveReport } from './run/report.ts';
import './AutoResolveProgress.css';

export function AutoResolveProgress({
  report,
  maxCases,
  isCanceling,
  onCancel,
}: {
  /**
   * With null, both counts are shown as 0.
   */
  report: AutoResolveReport | null;
  /** Infinity for no limit. */
  maxCases: number;
  /**
   * Changes the title and disables the button, so that canceling can't be asked for twice.
   */
  isCanceling: boolean;
  onCancel: () => void;
}) {
  const { t } = useTranslation();
  const { formatNumber } = useFormatters();
  const { handled, scanned } = report?.counts ?? { handled: 0, scanned: 0 };
  // Handled cases count towards the limit, scanned ones don't: 37 handled of 250 give 14.8, shown
  // as 15 %. The result stops at 100, and null stands for a run without a limit, which has no
  // share to show.
  const percent = Number.isFinite(maxCases) ? Math.min(100, Math.round((100 * handled) / maxCases)) : null;
  const title = t(`review.auto.run.${isCanceling ? 'canceling' : 'running'}`);
  return (
    <Panel padding="none">
      <section className="vr-auto-progress">
        <h2>
          {title}
          {percent !== null && <span>{formatNumber(percent / 100, { style: 'percent' })}</span>}
        </h2>
        <p>
          {t(`review.auto.run.${percent === null ? 'statusUnlimited' : 'status'}`, {
            handled: formatNumber(handled),
            max: formatNumber(maxCases),
            scanned: formatNumber(scanned),
          })}
        </p>
        <ProgressBar label={title} percent={percent} />
        <footer>
          {t('review.auto.run.hint')}
          <Button variant="outline" size="sm" disabled={isCanceling} onClick={onCancel}>
            {t('review.auto.run.cancel')}
          </Button>
        </footer>
      </section>
    </Panel>
  );
}
