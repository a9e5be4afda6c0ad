/*
 * Looks up the id from the address among both kinds of profiles in the store and shows the form
 * that fits. An id that was found while the page was open and then disappears counts as deleted
 * and leads to the list; one that was never found ends as not found.
 */
import { notFound, useNavigate, useParams } from '@tanstack/react-router';
import { useEffect, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { UnmanagedProfile } from '../../../shared/ipc-contracts/self-run-profiles.ts';
import { useInstanceBadges } from '../../components/instance-badges.ts';
import { ViewState } from '../../components/ui/ViewState.tsx';
import { useVandrel } from '../../connection/VandrelStoreProvider.tsx';
import { ProfileForm } from '../../features/profiles/profile-form/ProfileForm.tsx';
import { UnmanagedProfileForm } from '../../features/profiles/unmanaged-form/UnmanagedProfileForm.tsx';

export function EditProfilePage() {
  const { t } = useTranslation();
  const navigate = useNavigate();
  const { profileId } = useParams({ from: '/profiles/$profileId/edit' });
  const { profiles, unmanagedProfiles, ready } = useVandrel();
  const profile = profiles.find(({ id }) => id === profileId);
  const unmanagedProfile = unmanagedProfiles.find(({ id }) => id === profileId);
  const isKnown = Boolean(profile ?? unmanagedProfile);

  const [shownId, setShownId] = useState<string>();
  // Set while rendering; the comparison stops it after one further pass.
  if (isKnown && shownId !== profileId) setShownId(profileId);
  // When 'a' was shown and leaves the store, shownId is still 'a', so it is deleted. An unknown
  // 'b' after it differs from shownId and isn't.
  const isDeleted = ready && !isKnown && shownId === profileId;
  useEffect(() => {
    // Replacing keeps the back button from returning to the deleted profile, and no blocker may
    // hold up the move.
    if (isDeleted) navigate({ to: '/profiles', replace: true, ignoreBlocker: true });
  }, [isDeleted, navigate]);

  // Has to come before notFound, which would otherwise be thrown before the effect could navigate.
  if (isDeleted) return null;
  if (!ready) return <ViewState kind="loading">{t('app.loadingProfile')}</ViewState>;
  if (profile) return <ProfileForm key={profileId} profile={profile} />;
  if (unmanagedProfile) return <EditUnmanagedProfilePage key={profileId} profile={unmanagedProfile} />;
  throw notFound();
}

/**
 * A component of its own because useInstanceBadges is a hook, which can't be called after the
 * early returns above.
 */
function EditUnmanagedProfilePage({ profile }: { profile: UnmanagedProfile }) {
  const { t } = useTranslation();
  return (
    <UnmanagedProfileForm
      profile={profile}
      header={{
        overline: t('profiles.unmanagedForm.overlineEdit'),
        title: t('profiles.unmanagedForm.titleEdit'),
        badges: useInstanceBadges(['external']),
        description: t('profiles.form.leadExternal'),
      }}
    />
  );
}
