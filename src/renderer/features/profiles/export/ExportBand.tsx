/*
 * Shows one export run inside a card: its progress with a cancel button, its result with the
 * files, or its error text. The view follows from `run.at`, and an idle run renders nothing. A
 * canceled run counts as failed but goes without the destructive tone. No state is kept here, so
 * progress and outcome arrive as a new `run` from the caller.
 */
import { CircleCheck, FolderOpen } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import type { DataExportResult } from '../../../../shared/data-export.ts';
import { CardBand } from '../../../components/Card.tsx';
import { Button } from '../../../components/ui/Button.tsx';
import { Spinner } from '../../../components/ui/Spinner.tsx';
import { vandrelBridge } from '../../../lib/bridge.ts';
import { useFormatters } from '../../../providers/LocaleProvider.tsx';
import { useCountText } from '../../../providers/use-count-text.ts';
import './ExportBand.css';
import type { ExportRun } from './export-run.ts';

/** How an export goes, and then what became of it. */
export function ExportBand({ run }: { run: ExportRun }) {
  if (run.at === 'idle') return null;
  return (
    <CardBand last className="vr-export-band">
      {run.at === 'running' && <Running run={run} />}
      {run.at === 'done' && <Done result={run.result} />}
      {run.at === 'failed' && (
        <p role="alert" className={run.isCanceled ? undefined : 'vr-tone-destructive'}>
          {run.message}
        </p>
      )}
    </CardBand>
  );
}

function Running({ run: { runId, progress } }: { run: Extract<ExportRun, { at: 'running' }> }) {
  const { t } = useTranslation();
  const { formatNumber } = useFormatters();
  const { phase, queryState, recordsWritten, totalRecords } = progress;
  // Record numbers appear in the 'writing' phase, with "?" for an unknown total. Before that the
  // query state picks the text: 'QUEUED' gives `profiles.export.queued`, and no state gives
  // `profiles.export.preparing`.
  const text =
    phase === 'writing'
      ? t('profiles.export.writing', {
          written: formatNumber(recordsWritten),
          total: totalRecords === null ? '?' : formatNumber(totalRecords),
        })
      : t(`profiles.export.${queryState ? QUERY_TEXT[queryState] : 'preparing'}`);
  return (
    <>
      <Spinner size={16} />
      <p>{text}</p>
      <Button variant="outline" size="sm" onClick={() => vandrelBridge().dataExport.cancel(runId)}>
        {t('profiles.export.cancel')}
      </Button>
    </>
  );
}

/**
 * `as const` keeps the literal types, so the translation key built from them isn't widened to a
 * plain string.
 */
const QUERY_TEXT = { QUEUED: 'queued', RUNNING: 'running' } as const;

/**
 * The title counts all files while the list stops at three: 5 files give a title for 5 and three
 * paths.
 */
function Done({ result }: { result: DataExportResult }) {
  const { t } = useTranslation();
  const { formatNumber } = useFormatters();
  const countText = useCountText();
  const { files, recordsWritten, truncated, skippedRecords } = result;
  // Undefined for an empty list, and then the folder button is left out.
  const [first] = files;
  return (
    <>
      <CircleCheck size={16} aria-hidden />
      <div role="status">
        <p>{countText('profiles.export.doneTitle', files.length, { records: formatNumber(recordsWritten) })}</p>
        {truncated && <p>{t('profiles.export.doneTruncated')}</p>}
        {skippedRecords > 0 && <p>{countText('profiles.export.doneSkipped', skippedRecords)}</p>}
        <ul>
          {files.slice(0, 3).map((file) => (
            <li key={file} className="vr-cut" title={file}>
              {file}
            </li>
          ))}
        </ul>
      </div>
      {first && (
        <Button variant="outline" size="sm" onClick={() => vandrelBridge().fs.showItemInFolder(first)}>
          <FolderOpen aria-hidden />
          {t('profiles.export.showInFolder')}
        </Button>
      )}
    </>
  );
}
