import { useNavigate } from '@tanstack/react-router';
import { useTranslation } from 'react-i18next';
import { useSimpleUi } from '../../app/simple-ui/SimpleUiProvider.tsx';
import { useVandrel } from '../../app/VandrelStoreProvider.tsx';
import { PageLayout } from '../../components/page/PageLayout.tsx';
import { ViewState } from '../../components/ui/ViewState.tsx';
import { ProfileList } from './ProfileList.tsx';

export function ProfilesPage() {
  const { t } = useTranslation();
  const { profiles, ready } = useVandrel();
  const { simple } = useSimpleUi();
  const navigate = useNavigate();
  if (!ready) return <ViewState kind="loading">{t('app.loadingProfile')}</ViewState>;

  const isFirst = profiles.length === 0;
  const create = {
    label: t(isFirst ? 'profiles.empty.createFirst' : 'profiles.page.newProfile'),
    onClick: () => navigate({ to: '/profiles/new' }),
  };
  return (
    <PageLayout
      header={{
        overline: t('profiles.overline'),
        title: t(isFirst ? 'profiles.empty.title' : 'profiles.page.title'),
        description: t(isFirst ? 'profiles.empty.description' : 'profiles.page.lead'),
        action: isFirst || !simple ? { kind: 'create', buttons: [create] } : undefined,
      }}
    >
      {!isFirst && <ProfileList profiles={profiles} />}
    </PageLayout>
  );
}
