/*
 * Offers two buttons that capture an element as a PNG and save it as a file or put it on the
 * clipboard. Both go through `run`, which takes the picture, passes it to the action's own
 * `deliver`, records the usage event and logs what fails. The one `running` state disables both
 * buttons, so that one export ends before the next begins.
 */
import { Check, Copy, Download, type LucideIcon } from 'lucide-react';
import { useEffect, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { diagramExportName } from '../../../shared/export-filenames.ts';
import { vandrelBridge } from '../../lib/bridge.ts';
import { downloadBlob } from '../../lib/download.ts';
import { captureNodePng } from '../../lib/pictures/capture.ts';
import { track } from '../../lib/track.ts';
import { Button } from '../ui/Button.tsx';
import { Spinner } from '../ui/Spinner.tsx';
import './ChartExportActions.css';

const COPIED_MS = 1400;

export type ChartExportActionsProps = {
  /**
   * Asked at each click rather than on render; when it returns null, the click does nothing.
   */
  getCaptureTarget: () => HTMLElement | null;
  /** With the mode it names the file. */
  filenamePrefix: string;
  mode: string;
  /** The place that the card is on, as usage events name it. */
  surface?: string;
};

export function ChartExportActions({ getCaptureTarget, filenamePrefix, mode, surface = '' }: ChartExportActionsProps) {
  const { t } = useTranslation();
  const [running, setRunning] = useState<'download' | 'copy' | null>(null);
  const [isCopied, setIsCopied] = useState(false);
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);
  // A timer that outlives the component would set the state of something no longer on screen.
  useEffect(() => () => clearTimeout(timer.current), []);

  // `deliver` returns false when nothing was delivered, which records no event. Any other result,
  // undefined included, counts as an export, and a throw is logged under `failure`.
  const run = async (action: 'download' | 'copy', failure: string, deliver: (picture: Blob | null) => unknown) => {
    const target = getCaptureTarget();
    if (!target || running) return;
    setRunning(action);
    try {
      if ((await deliver(await captureNodePng(target))) !== false) {
        track('Diagram Exported', { surface, mode, action });
      }
    } catch (error) {
      console.error(failure, error);
    } finally {
      // Also after a failure, or both buttons would stay disabled.
      setRunning(null);
    }
  };
  const download = () =>
    run('download', 'Download chart PNG failed:', (picture) => {
      // A capture without a picture ends quietly here, whereas `copy` throws so that it gets
      // logged.
      if (!picture) return false;
      downloadBlob(picture, diagramExportName(filenamePrefix, mode));
    });
  const copy = () =>
    run('copy', 'Copy chart to clipboard failed:', async (picture) => {
      if (!picture) throw new Error('Failed to capture chart');
      await vandrelBridge().clipboard.writeImage('image/png', new Uint8Array(await picture.arrayBuffer()));
      // Drops the timer of an earlier copy. With copies at 0 and 1000 ms, the first timer would
      // otherwise take the check mark away at 1400 ms instead of 2400 ms.
      clearTimeout(timer.current);
      setIsCopied(true);
      timer.current = setTimeout(() => setIsCopied(false), COPIED_MS);
    });
  const button = (action: 'download' | 'copy', Icon: LucideIcon, title: string, label: string, onClick: () => void) => (
    <Button
      size="sm"
      variant="ghost"
      className="vr-button-square"
      title={title}
      aria-label={label}
      disabled={running !== null}
      onClick={onClick}
    >
      {running === action ? <Spinner /> : <Icon aria-hidden />}
    </Button>
  );
  return (
    <div className="vr-chart-export" data-copied={isCopied || undefined} data-capture-hide>
      {button(
        'download',
        Download,
        t('exploration.chartCard.downloadPng'),
        t('exploration.chartCard.downloadChartPng'),
        download,
      )}
      {button(
        'copy',
        isCopied ? Check : Copy,
        t(isCopied ? 'exploration.chartCard.copied' : 'exploration.chartCard.copyPng'),
        t('exploration.chartCard.copyChartPng'),
        copy,
      )}
    </div>
  );
}
