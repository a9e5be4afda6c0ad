/*
 * Asks the bridge on mounting whether there is an upgrade notice, picks the releases it covers
 * from the changelog, and keeps them in a dialog until that is closed.
 */
import { useEffect, useState } from 'react';
import { type ChangelogEntry, parseChangelog } from '../../shared/changelog.ts';
import { releasesSince } from '../../shared/release-notes.ts';
import { ReleaseNotesDialog } from '../components/release-notes/ReleaseNotesDialog.tsx';
import { vandrelBridge } from '../lib/bridge.ts';

/**
 * The changelog is read and parsed only when there is a notice; the empty list otherwise keeps the
 * dialog shut.
 */
async function releasesOfUpgrade(): Promise<ChangelogEntry[]> {
  const { releaseLog } = vandrelBridge();
  const notice = await releaseLog.upgrade();
  return notice ? releasesSince(parseChangelog(await releaseLog.get()), notice) : [];
}

/** Shows once what an update brought. What wasn't shown is offered again at the next start. */
export function ReleaseNotesOnUpgrade() {
  const [releases, setReleases] = useState<ChangelogEntry[]>([]);

  useEffect(() => {
    let isMounted = true;
    releasesOfUpgrade().then(
      (found) => isMounted && setReleases(found),
      () => {},
    );
    return () => {
      isMounted = false;
    };
  }, []);

  // Emptying the list closes the dialog at once, whether or not the acknowledgement gets through.
  const close = () => {
    setReleases([]);
    vandrelBridge()
      .releaseLog.acknowledge()
      .catch(() => {});
  };
  return <ReleaseNotesDialog open={releases.length > 0} onOpenChange={close} entries={releases} />;
}
