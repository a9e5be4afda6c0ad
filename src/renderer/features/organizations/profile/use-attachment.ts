/*
 * Builds the header button with which an administrator attaches a profile, and returns it with the
 * outcome of the latest attempt. Whether the profile is attached already comes from the connection
 * store or from a query of the instance, and disables the button. For other accounts the query is
 * off and no action is returned.
 */
import { useMutation, useQuery } from '@tanstack/react-query';
import { useNavigate } from '@tanstack/react-router';
import { LoaderCircle, Paperclip } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import { isAdminAccount } from '../../../../shared/saas-account.ts';
import { useAuth } from '../../../account/AuthProvider.tsx';
import { SAAS_KEY, type SaasAnswer, useAccountKey } from '../../../account/saas-cache.ts';
import { attachInstance } from '../../../components/attach-instance.tsx';
import type { DefaultAction } from '../../../components/page/header-action.ts';
import { useVandrel } from '../../../connection/VandrelStoreProvider.tsx';
import { vandrelBridge } from '../../../lib/bridge.ts';
import { ONCE_A_VISIT } from '../../../lib/query-options.ts';

/** Lets platform administrators work with a profile that isn't theirs. */
export function useAttachment(instanceId: string) {
  const { t } = useTranslation();
  const navigate = useNavigate();
  const isAdmin = isAdminAccount(useAuth().account);
  const isAttached = useIsAttached(instanceId, isAdmin);
  // The outcome is null before the first attempt and again while a new one runs, since each mutate
  // clears the previous data.
  const { mutate, data: outcome = null, isPending } = useMutation({ mutationFn: attachInstance });

  const attach = () =>
    mutate(instanceId, {
      // Only 'connected' leaves the page; other kinds reach the caller as the outcome. Callbacks
      // given to mutate don't run after an unmount, so a late answer can't pull the user away from
      // another page.
      onSuccess: ({ kind }) => {
        if (kind === 'connected') void navigate({ to: '/profiles' });
      },
    });
  const action: DefaultAction = {
    kind: 'default',
    buttons: [
      {
        label: t('organizations.profilePage.attach'),
        icon: isPending ? LoaderCircle : Paperclip,
        busy: isPending,
        disabled: isPending || isAttached,
        title: t(`organizations.profilePage.${isAttached ? 'alreadyAttached' : 'attachHint'}`),
        onClick: attach,
      },
    ],
  };
  // The hooks above have to run for everybody, so the right is applied only here.
  return { action: isAdmin ? action : undefined, outcome };
}

/** The store knows what is attached from the first change on: until then the instance itself tells. */
function useIsAttached(instanceId: string, isAdmin: boolean): boolean {
  const { attachedInstanceIds } = useVandrel();
  const { data: instance } = useQuery({
    ...ONCE_A_VISIT,
    queryKey: [SAAS_KEY, 'instance' satisfies SaasAnswer, useAccountKey(), instanceId, 'attached'],
    queryFn: () => vandrelBridge().saas.instance(instanceId),
    enabled: isAdmin,
  });
  // Either source is enough. While the query is off or loading, instance is undefined and the
  // comparison gives false.
  return attachedInstanceIds.includes(instanceId) || instance?.attached === true;
}
