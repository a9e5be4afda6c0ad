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
  const createProfile = () => navigate({ to: '/profiles/new' });

  if (!ready) return <ViewState kind="loading">{t('app.loadingProfile')}</ViewState>;
  if (profiles.length === 0) {
    return (
      <PageLayout
        header={{
          overline: t('profiles.overline'),
          title: t('profiles.empty.title'),
          description: t('profiles.empty.description'),
          action: { kind: 'create', buttons: [{ label: t('profiles.empty.createFirst'), onClick: createProfile }] },
        }}
      >
        {null}
      </PageLayout>
    );
  }
  return (
    <PageLayout
      header={{
        overline: t('profiles.overline'),
        title: t('profiles.page.title'),
        description: t('profiles.page.lead'),
        action: simple
          ? undefined
          : { kind: 'create', buttons: [{ label: t('profiles.page.newProfile'), onClick: createProfile }] },
      }}
    >
      <ProfileList profiles={profiles} />
    </PageLayout>
  );
}
