/*
 * Lists local profiles in a panel, each with its state, a link to edit it and, unless it is
 * active, a button to activate it. The rows take the active id and the runtime state from the
 * store rather than from their props. Activating only calls the store; the badge and the button
 * change when the store reports another active id.
 */
import { Link } from '@tanstack/react-router';
import { Check, Pencil } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import type { Profile } from '../../../shared/ipc-contracts/profiles.ts';
import { LOCAL_TAGS } from '../../../shared/profile-tags.ts';
import { useVandrel } from '../../app/VandrelStoreProvider.tsx';
import { statusMeta, TONE_CLASS } from '../../components/status-meta.ts';
import { Badge } from '../../components/ui/Badge.tsx';
import { Button } from '../../components/ui/Button.tsx';
import { Panel } from '../../components/ui/Panel.tsx';
import { track } from '../../lib/track.ts';
import './ProfileList.css';
import { SchemaName } from './SchemaName.tsx';

/** The local profiles by name, with what each one's engine does. */
export function ProfileList({ profiles }: { profiles: readonly Profile[] }) {
  // Numbers compare by value, so "Profile 2" comes before "Profile 10". Case and accents are
  // ignored: "anna" and "Anna" count as equal and keep their incoming order, since the sort is
  // stable. toSorted returns a copy and leaves the read-only prop alone.
  const byName = new Intl.Collator(undefined, { numeric: true, sensitivity: 'base' });
  return (
    <Panel padding="none">
      <ul className="vr-profile-list">
        {profiles
          .toSorted((a, b) => byName.compare(a.name, b.name))
          .map((profile) => (
            <ProfileItem key={profile.id} profile={profile} />
          ))}
      </ul>
    </Panel>
  );
}

function ProfileItem({ profile: { id, name, note, useCaseId } }: { profile: Profile }) {
  const { t } = useTranslation();
  const { activeProfileId, runtimeState, activateProfile } = useVandrel();
  const isActive = id === activeProfileId;
  // The store has one runtime state, which is applied to the active profile alone. The others pass
  // undefined and get whatever statusMeta gives for no status.
  const state = statusMeta(isActive ? runtimeState.status : undefined);

  const activate = () => {
    // Sent before the outcome is known, so attempts that fail are counted too. It carries the tags
    // joined by "+" and the use case, not the profile's name.
    track('Profile Activated', { kind: LOCAL_TAGS.join('+'), useCase: useCaseId });
    // The click handler doesn't wait for the promise. The catch keeps a failure from becoming an
    // unhandled rejection; it is written to the console, and the row stays as it was.
    activateProfile(id).catch((error) => console.error('[profiles] activation failed', error));
  };
  // The labels of the button and the link include the profile's name, as a screen reader would
  // otherwise read the same words in each row.
  return (
    <li>
      <i className={state.dotClass} />
      <div className="vr-profile-name">
        <b className="vr-cut" title={name}>
          {name}
        </b>
        {isActive && (
          <Badge variant="success">
            <Check aria-hidden />
            {t('profiles.page.active')}
          </Badge>
        )}
        {note && (
          <p className="vr-cut" title={note}>
            {note}
          </p>
        )}
      </div>
      <SchemaName schema={useCaseId} />
      <span className={`vr-profile-state ${TONE_CLASS[state.tone]}`}>{t(state.labelKey)}</span>
      <span className="vr-profile-actions">
        {!isActive && (
          <Button variant="outline" size="sm" aria-label={`${t('profiles.page.activate')}: ${name}`} onClick={activate}>
            {t('profiles.page.activate')}
          </Button>
        )}
        <Button asChild variant="ghost" size="sm" className="vr-button-square">
          <Link
            to="/profiles/$profileId/edit"
            params={{ profileId: id }}
            title={t('profiles.page.edit')}
            aria-label={`${t('profiles.page.edit')}: ${name}`}
          >
            <Pencil aria-hidden />
          </Link>
        </Button>
      </span>
    </li>
  );
}
