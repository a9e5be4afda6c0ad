import { notFound, useParams } from '@tanstack/react-router';
import { useTranslation } from 'react-i18next';
import { ViewState } from '../../components/ui/ViewState.tsx';
import { useVandrel } from '../../connection/VandrelStoreProvider.tsx';
import { ExportPage } from '../../features/profiles/export/ExportPage.tsx';

export function ExportProfilePage() {
  const { t } = useTranslation();
  const { profileId } = useParams({ from: '/profiles/$profileId/export' });
  const { profiles, unmanagedProfiles, ready } = useVandrel();
  if (!ready) return <ViewState kind="loading">{t('app.loadingProfile')}</ViewState>;
  const profile = [...profiles, ...unmanagedProfiles].find(({ id }) => id === profileId);
  if (!profile) throw notFound();
  return <ExportPage key={profileId} info={{ subject: { kind: 'profile', profileId }, name: profile.name }} />;
}
