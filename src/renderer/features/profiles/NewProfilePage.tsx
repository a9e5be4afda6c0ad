import { useTranslation } from 'react-i18next';
import { ProfileForm } from './profile-form/ProfileForm.tsx';

export function NewProfilePage() {
  const { t } = useTranslation();
  return (
    <ProfileForm
      header={{
        overline: t('profiles.form.overlineNew'),
        title: t('profiles.form.titleNew'),
        description: t('profiles.form.lead'),
        action: {
          kind: 'switch',
          label: t('profiles.form.profileType'),
          value: 'local',
          options: [
            { value: 'local', label: t('profiles.form.typeLocal') },
            { value: 'external', label: t('profiles.form.typeExternal'), disabled: true },
          ],
          onChange: () => {},
        },
      }}
    />
  );
}
