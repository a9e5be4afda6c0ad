/*
 * Lets the user choose a type of profile and shows the form for it, with the type switch placed in
 * that form's header. The choice is kept here, above the forms, and the switch reports back
 * through onChange. Two conditions limit it: attaching is for platform administrators, and
 * external profiles need a system that can keep secrets. The second is asked through the bridge.
 */
import { useQuery } from '@tanstack/react-query';
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { isAdminAccount } from '../../../shared/saas-account.ts';
import { useAuth } from '../../account/AuthProvider.tsx';
import type { SwitchAction } from '../../components/page/header-action.ts';
import { vandrelBridge } from '../../lib/bridge.ts';
import { ONCE_A_VISIT } from '../../lib/query-options.ts';
import { AttachedInstanceForm } from './external-form/AttachedInstanceForm.tsx';
import { ProfileForm } from './profile-form/ProfileForm.tsx';
import { UnmanagedProfileForm } from './unmanaged-form/UnmanagedProfileForm.tsx';

/**
 * "external" leads to the form for unmanaged profiles, while "attached" has a form of its own.
 */
type ProfileType = 'local' | 'external' | 'attached';

export function NewProfilePage() {
  const { t } = useTranslation();
  const isAdmin = isAdminAccount(useAuth().account);
  const [chosen, setChosen] = useState<ProfileType>('local');
  // Derived in each render instead of stored: if the account stops being an administrator's while
  // "attached" is chosen, the page falls back to the local form at once.
  const type = chosen === 'attached' && !isAdmin ? 'local' : chosen;
  const action = useProfileTypeSwitch({ value: type, mayAttach: isAdmin, onChange: setChosen });
  // Each type renders a different component, so switching unmounts the previous form along with
  // the state it holds itself.
  if (type === 'attached') {
    return (
      <AttachedInstanceForm
        header={{
          overline: t('profiles.attachedForm.overlineNew'),
          title: t('profiles.attachedForm.titleNew'),
          description: t('profiles.attachedForm.lead'),
          action,
        }}
      />
    );
  }
  if (type === 'external') {
    return (
      <UnmanagedProfileForm
        header={{
          overline: t('profiles.unmanagedForm.overlineNew'),
          title: t('profiles.unmanagedForm.titleNew'),
          description: t('profiles.form.leadExternal'),
          action,
        }}
      />
    );
  }
  return (
    <ProfileForm
      header={{
        overline: t('profiles.form.overlineNew'),
        title: t('profiles.form.titleNew'),
        description: t('profiles.form.lead'),
        action,
      }}
    />
  );
}

interface ProfileTypeChoice {
  value: ProfileType;
  /** For platform administrators alone. */
  mayAttach: boolean;
  onChange: (type: ProfileType) => void;
}

function useProfileTypeSwitch({ value, mayAttach, onChange }: ProfileTypeChoice): SwitchAction {
  const { t } = useTranslation();
  const isAvailable = useExternalProfilesAvailable();
  // Only a definite false disables the option and gives a reason. While the answer is undefined,
  // the option looks normal, so that no refusal flashes up during loading.
  const reason = isAvailable === false ? t('profiles.form.externalUnavailable') : undefined;
  return {
    kind: 'switch',
    label: t('profiles.form.profileType'),
    value,
    options: [
      { value: 'local', label: t('profiles.form.typeLocal') },
      {
        value: 'external',
        label: t('profiles.form.typeExternal'),
        ...(reason !== undefined && { disabled: true, title: reason }),
      },
      ...(mayAttach ? [{ value: 'attached', label: t('profiles.form.typeAttached') }] : []),
    ],
    // The switch hands over a plain value, which the comparisons narrow to a ProfileType.
    // "external" passes only once availability is true, so a click before the answer has arrived
    // changes nothing.
    onChange: (type) => {
      if (type === 'local' || type === 'attached' || (type === 'external' && isAvailable)) onChange(type);
    },
    ...(reason !== undefined && { hint: reason }),
  };
}

/** Whether the system can keep a client secret; undefined until it has said so. */
function useExternalProfilesAvailable(): boolean | undefined {
  const { data, isError } = useQuery({
    queryKey: ['secrets-available'],
    queryFn: () => vandrelBridge().external.secretsAvailable(),
    ...ONCE_A_VISIT,
  });
  // A failed question counts as no: the option is then disabled with the hint instead of staying
  // undecided.
  return isError ? false : data;
}
