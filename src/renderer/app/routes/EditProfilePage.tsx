import { notFound, useNavigate, useParams } from '@tanstack/react-router';
import { useEffect, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { ViewState } from '../../components/ui/ViewState.tsx';
import { useVandrel } from '../../connection/VandrelStoreProvider.tsx';
import { ProfileForm } from '../../features/profiles/profile-form/ProfileForm.tsx';

export function EditProfilePage() {
  const { t } = useTranslation();
  const navigate = useNavigate();
  const { profileId } = useParams({ from: '/profiles/$profileId/edit' });
  const { profiles, ready } = useVandrel();
  const profile = profiles.find(({ id }) => id === profileId);

  const [shownId, setShownId] = useState<string>();
  if (profile && shownId !== profileId) setShownId(profileId);
  const isDeleted = ready && !profile && shownId === profileId;
  useEffect(() => {
    if (isDeleted) navigate({ to: '/profiles', replace: true, ignoreBlocker: true });
  }, [isDeleted, navigate]);

  if (isDeleted) return null;
  if (!ready) return <ViewState kind="loading">{t('app.loadingProfile')}</ViewState>;
  if (!profile) throw notFound();
  return <ProfileForm key={profileId} profile={profile} />;
}
