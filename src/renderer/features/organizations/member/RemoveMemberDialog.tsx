/*
 * Asks for confirmation before a member is taken out of an organization. The user has to type the
 * member's email, or the name where there is no email, which guards against removing the wrong
 * person. The removal is handed to the dialog as a promise, and onRemoved is passed on as what
 * follows once it is done.
 */
import { useTranslation } from 'react-i18next';
import type { SaasOrganization, SaasOrganizationMember } from '../../../../shared/saas-organization.ts';
import { ConfirmDialog } from '../../../components/ConfirmDialog.tsx';
import { memberName } from '../members/member-rows.ts';
import { useRemoveMember } from '../mutations.ts';
import { matchesShownName } from '../shown-name.ts';

export interface RemoveMemberDialogProps {
  organization: SaasOrganization;
  member: SaasOrganizationMember;
  open: boolean;
  onClose: () => void;
  onRemoved: () => void;
}

export function RemoveMemberDialog({ organization, member, open, onClose, onRemoved }: RemoveMemberDialogProps) {
  const { t } = useTranslation();
  const { mutateAsync: remove } = useRemoveMember();
  const { email, external, assignedInstances, assignedInstanceCount } = member;
  const name = memberName(member);
  // The list wins over the separate count, so an empty list gives 0 whatever assignedInstanceCount
  // holds. With 0, or with neither value there, the sentence about profiles is left out of the
  // body.
  const count = assignedInstances?.length ?? assignedInstanceCount ?? 0;
  const body = t('organizations.removeMember.body', { name, organization: organization.name });
  return (
    <ConfirmDialog
      open={open}
      title={t('organizations.removeMember.title', { name })}
      body={count > 0 ? `${body} ${t('organizations.removeMember.profiles', { count })}` : body}
      note={t(external ? 'organizations.removeMember.rejoinExternal' : 'organizations.removeMember.rejoinDomain')}
      typed={{
        label: email
          ? t('organizations.removeMember.confirmEmail', { email })
          : t('organizations.removeMember.confirmName', { name }),
        isRight: (text) =>
          email ? text.trim().toLowerCase() === email.toLowerCase() : matchesShownName(text, member.name ?? ''),
      }}
      labels={{
        cancel: t('organizations.form.cancel'),
        confirm: t('organizations.removeMember.confirm'),
        running: t('organizations.removeMember.removing'),
      }}
      onConfirm={() => remove({ organizationId: organization.id, memberId: member.id })}
      onDone={onRemoved}
      failureText={(detail) => t('organizations.removeMember.error', { detail })}
      onClose={onClose}
    />
  );
}
