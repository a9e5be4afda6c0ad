/*
 * Picks the footer by the kind of the active connection: external, local or none. For a local
 * profile the runtime state drives the rest: its status gives the tone and the word, and a failure
 * also selects one of two dialogs. `useFailureNotice` opens that dialog once for a failure, and
 * the status word opens it again by hand. Retrying and switching the port both go through
 * `activateAgain`, which forgets the failure before it activates the profile.
 */
import { useEffect, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { Profile } from '../../../shared/ipc-contracts/profiles.ts';
import { statusMeta } from '../../components/status-meta.ts';
import { useActiveConnection } from '../../connection/active-connection.ts';
import { useVandrel } from '../../connection/VandrelStoreProvider.tsx';
import { StatusBarEgg } from '../../features/easter-egg/StatusBarEgg.tsx';
import { ExternalStatusBar } from './ExternalStatusBar.tsx';
import { type EngineFailure, EngineFailureDialog, PortConflictDialog } from './FailureDialogs.tsx';
import './StatusBar.css';
import { StatusBarAgent } from './StatusBarAgent.tsx';
import { StatusLine, StatusWord } from './StatusLine.tsx';

/** The footer of the window: what is connected, how it is doing, and the way out of a failure. */
export function StatusBar() {
  const connection = useActiveConnection();
  if (connection.kind === 'external') return <ExternalStatusBar connection={connection} />;
  if (connection.kind === 'local') return <ProfileStatusBar profile={connection.profile} />;
  return <NoProfileStatusBar />;
}

function NoProfileStatusBar() {
  const { t } = useTranslation();
  return (
    <footer className="vr-status-bar">
      <span className="vr-status-name">
        <i className={statusMeta().dotClass} />
        {t('status.noProfileActive')}
      </span>
      <StatusBarAgent />
      <StatusBarEgg />
    </footer>
  );
}

function ProfileStatusBar({ profile }: { profile: Profile }) {
  const { runtimeState, activateProfile } = useVandrel();
  const failure = runtimeState.status === 'failed' ? runtimeState : null;
  const { open, onOpenChange, forget } = useFailureNotice(failure);

  // `name` serves only the log. `options` is undefined for a plain retry and asks for a fresh port
  // when the port is switched.
  const activateAgain = (name: string, options?: { freshPort: true }) => {
    // Without this, a retry that fails with the same message for the same profile would match the
    // known signature, and the dialog would stay shut.
    forget();
    activateProfile(profile.id, options).catch((error) => {
      console.error(`[StatusBar] ${name} activation failed`, error);
    });
  };

  const meta = statusMeta(runtimeState.status);
  return (
    <>
      <StatusLine
        meta={meta}
        name={profile.name}
        typeLabel={profile.useCaseId}
        state={runtimeState.status === 'ready' ? null : <StatusWord meta={meta} onExplain={() => onOpenChange(true)} />}
        endpoint={runtimeState.status === 'ready' ? runtimeState.endpointUrl : null}
      />
      {failure?.kind === 'port-conflict' && (
        <PortConflictDialog
          open={open}
          onOpenChange={onOpenChange}
          port={failure.port}
          onRetry={() => activateAgain('retry')}
          onSwitchPort={() => activateAgain('switch-port', { freshPort: true })}
        />
      )}
      {failure && failure.kind !== 'port-conflict' && (
        <EngineFailureDialog
          open={open}
          onOpenChange={onOpenChange}
          failure={failure}
          onRetry={() => activateAgain('retry')}
        />
      )}
    </>
  );
}

/** A failure explains itself once, however often it is published; `forget` lets the same one speak again. */
function useFailureNotice(failure: EngineFailure | null) {
  const [open, onOpenChange] = useState(false);
  // The signature last handled, or null for no failure. It is a ref because changing it needs no
  // new render.
  const known = useRef<string>(null);
  useEffect(() => {
    // Profile `p1` failing with `boom` gives `p1:boom`. The same failure published as a new object
    // runs the effect again but yields an equal string, so a dialog that the user has closed stays
    // closed.
    const signature = failure && `${failure.profileId}:${failure.message}`;
    if (signature === known.current) return;
    known.current = signature;
    // A new signature opens the dialog. A change from a known failure to none closes it, and the
    // same failure counts as new afterwards.
    onOpenChange(signature !== null);
  }, [failure]);
  const forget = () => {
    // After this a state without a failure equals the cleared ref and returns early, leaving
    // `open` as it is. That is why the dialogs close themselves before a retry.
    known.current = null;
  };
  return { open, onOpenChange, forget };
}
