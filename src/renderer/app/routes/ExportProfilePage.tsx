/*
 * Shows the export page for a profile from either list of the store and tells it whether a dataset
 * import is running.
 */
import { notFound, useParams } from '@tanstack/react-router';
import { useTranslation } from 'react-i18next';
import { ViewState } from '../../components/ui/ViewState.tsx';
import { useVandrel } from '../../connection/VandrelStoreProvider.tsx';
import { useDatasets } from '../../features/datasets/use-datasets.ts';
import { ExportPage } from '../../features/profiles/export/ExportPage.tsx';

export function ExportProfilePage() {
  const { t } = useTranslation();
  const { profileId } = useParams({ from: '/profiles/$profileId/export' });
  const { profiles, unmanagedProfiles, ready } = useVandrel();
  const local = profiles.find(({ id }) => id === profileId);
  // A hook, so it runs before the early returns, even while there is no local profile: the id is
  // then undefined and the use case 'person'.
  const { datasets } = useDatasets(local?.id, local?.useCaseId ?? 'person');
  // Until the store is ready a missing profile proves nothing, so notFound has to wait.
  if (!ready) return <ViewState kind="loading">{t('app.loadingProfile')}</ViewState>;
  const profile = local ?? unmanagedProfiles.find(({ id }) => id === profileId);
  if (!profile) throw notFound();
  const isImporting = datasets.some(({ importState }) => importState === 'running');
  return (
    <ExportPage key={profileId} info={{ subject: { kind: 'profile', profileId }, name: profile.name, isImporting }} />
  );
}
