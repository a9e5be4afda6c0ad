/*
 * Shows how the update stands, with the one button that fits it, and opens the notes of past
 * releases. The update state and its two actions come from UpdatesProvider; the changelog is a
 * separate query that starts when its dialog is opened. Notes for the update itself are part of
 * the update state and unfold in the card.
 */
import { useQuery } from '@tanstack/react-query';
import { useMemo, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { parseChangelog } from '../../../shared/changelog.ts';
import type { UpdateState } from '../../../shared/update-state.ts';
import { Card } from '../../components/Card.tsx';
import { ReleaseNotesDialog } from '../../components/release-notes/ReleaseNotesDialog.tsx';
import { Button } from '../../components/ui/Button.tsx';
import { vandrelBridge } from '../../lib/bridge.ts';
import { ONCE_A_VISIT } from '../../lib/query-options.ts';
import { useUpdates } from '../../providers/UpdatesProvider.tsx';
import { SettingRow } from './SettingRow.tsx';

/**
 * The Record asks for a message for each status, so a new one does not compile without it. Not
 * having checked and having found nothing read the same.
 */
const MESSAGE_KEYS: Record<UpdateState['status'], string> = {
  idle: 'preferences.updates.upToDate',
  'not-available': 'preferences.updates.upToDate',
  checking: 'preferences.updates.checking',
  available: 'preferences.updates.available',
  downloading: 'preferences.updates.downloading',
  downloaded: 'preferences.updates.downloaded',
  error: 'preferences.updates.error',
};

export function UpdatesCard() {
  const { t } = useTranslation();
  const { state, check, install } = useUpdates();
  // Version and percent may be absent from the state; the defaults give the translations something
  // to fill in.
  const { status, currentVersion, version = '', percent = 0, releaseNotes } = state;
  // "available" counts as busy, so no second check can start between the find and the download.
  // After idle, not-available and error the user can check again; with "downloaded" the restart
  // button takes the place of the check.
  const isBusy = status === 'checking' || status === 'available' || status === 'downloading';
  return (
    <Card title={t('preferences.updates.title')}>
      <SettingRow
        label={t(MESSAGE_KEYS[status], { version, percent })}
        description={currentVersion && t('preferences.updates.currentVersion', { version: currentVersion })}
      >
        <ReleaseNotesButton />
        {status === 'downloaded' ? (
          <Button size="sm" onClick={install}>
            {t('preferences.updates.restartButton')}
          </Button>
        ) : (
          <Button variant="outline" size="sm" disabled={isBusy} onClick={check}>
            {t('preferences.updates.checkButton')}
          </Button>
        )}
      </SettingRow>
      {releaseNotes && (
        <>
          <hr />
          <details className="vr-whats-new">
            <summary>{t('preferences.updates.whatsNew', { version })}</summary>
            <pre>{releaseNotes}</pre>
          </details>
        </>
      )}
    </Card>
  );
}

/**
 * Stands apart from the update state, so the notes can be opened whatever the status is.
 */
function ReleaseNotesButton() {
  const { t } = useTranslation();
  const [isOpen, setIsOpen] = useState(false);
  const { data, isError } = useQuery({
    ...ONCE_A_VISIT,
    queryKey: ['changelog'],
    queryFn: () => vandrelBridge().releaseLog.get(),
    enabled: isOpen,
  });
  // A failed read becomes a string, so that it no longer looks like one that is still running.
  const changelog = isError ? '' : data;
  // Null tells the dialog that nothing has come yet; after an answer or a failure it gets what
  // parseChangelog returns. The memo keeps the same entries until the text changes.
  const entries = useMemo(() => (changelog === undefined ? null : parseChangelog(changelog)), [changelog]);
  return (
    <>
      <Button variant="link" size="sm" onClick={() => setIsOpen(true)}>
        {t('preferences.releaseNotes.button')}
      </Button>
      <ReleaseNotesDialog open={isOpen} onOpenChange={setIsOpen} entries={entries} />
    </>
  );
}
