/*
 * Lays out the page of one member: membership data, profile access and, for managers, saving and
 * removal. The unsaved role and access come from useMemberEdits, and a manager's rows are built
 * from that edited state, so a new role shows at once in profiles that inherit it. Saving sends
 * the changes in one mutation and then returns to the member list. Whoever does not manage the
 * organization gets the same layout for reading, with the roles taken from the instances.
 */
import type { UseQueryResult } from '@tanstack/react-query';
import { useNavigate } from '@tanstack/react-router';
import { UserMinus } from 'lucide-react';
import { useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import type {
  SaasOrganization,
  SaasOrganizationInstance,
  SaasOrganizationMember,
} from '../../../../shared/saas-organization.ts';
import { gravatarUrl, initialsOf } from '../../../account/avatar-address.ts';
import { EditedPart } from '../../../components/EditedPart.tsx';
import { FailureLine } from '../../../components/FailureLine.tsx';
import { PageLayout } from '../../../components/page/PageLayout.tsx';
import type { PageActions } from '../../../components/page/page-actions.ts';
import { RECORD_COLLATOR } from '../../../components/rich-table/use-shown-rows.ts';
import { RetryButton } from '../../../components/ui/RetryButton.tsx';
import { ipcErrorMessage } from '../../../lib/ipc-error-message.ts';
import { showWhole } from '../../../lib/scroll-view.ts';
import { hasChanges } from '../access-changes.ts';
import { memberName } from '../members/member-rows.ts';
import { useUpdateMember } from '../mutations.ts';
import { NoticeBox } from '../PageNotice.tsx';
import { ORGANIZATION_MEMBERS_PATH } from '../paths.ts';
import { capInstanceRole, useRoleName } from '../roles.ts';
import type { SubjectDialog } from '../use-subject.ts';
import { MemberAccessTable } from './MemberAccessTable.tsx';
import { MembershipCard } from './MembershipCard.tsx';
import { RemoveMemberDialog } from './RemoveMemberDialog.tsx';
import { useMemberEdits } from './use-member-edits.ts';

export interface MemberDetailsProps {
  organization: SaasOrganization;
  member: SaasOrganizationMember;
  /** The profiles that the user may see the member's access to; null when none of that is shown. */
  instances: UseQueryResult<SaasOrganizationInstance[] | null> | null;
  /**
   * Turns on saving and the editing of access. Changing the role and removing the member also need
   * isSelf to be false.
   */
  manages: boolean;
  isSelf: boolean;
  /**
   * The open state of the removal dialog is held by the caller; this component opens and closes it
   * through setIsOpen.
   */
  removal: SubjectDialog;
}

/**
 * One shared array instead of a new [] per render, which would count as a changed dependency and
 * make the memos below sort and build again each time while there is no data.
 */
const NO_INSTANCES: SaasOrganizationInstance[] = [];

export function MemberDetails(props: MemberDetailsProps) {
  const { organization, member, instances, manages, isSelf, removal } = props;
  const { t } = useTranslation();
  const navigate = useNavigate();
  const roleName = useRoleName();
  const { mutateAsync: update, isPending: isSaving, error } = useUpdateMember();
  const read = instances?.data ?? NO_INSTANCES;
  // toSorted returns a copy. That matters because read is the array handed out by the query, and
  // sorting it in place would change the order for other readers of the same data.
  const profiles = useMemo(() => read.toSorted((a, b) => RECORD_COLLATOR.compare(a.name, b.name)), [read]);
  const { edited, changes, setRole, setAccess } = useMemberEdits(member, profiles);

  const rows = useMemo(
    () =>
      profiles.map((instance) => {
        // A profile that is missing from the edited access counts as unassigned and without an
        // override.
        const { assigned = false, override = null } = edited.access.get(instance.id) ?? {};
        // An override wins over the membership role, which goes through capInstanceRole first.
        // Assigned with override null gives the capped membership role, assigned with an override
        // gives that override, and unassigned gives null and so an empty label.
        const given = assigned ? (override ?? capInstanceRole(edited.role)) : null;
        // Without managing rights the edited access is not used for the label; the role that the
        // instance reports for the viewer is.
        const role = manages ? given : instance.viewerRole;
        return { instance, assigned, override, roleLabel: role === null ? '' : roleName(role) };
      }),
    [profiles, edited, manages, roleName],
  );

  const name = memberName(member);
  // Runs after saving and after removal, when no edits are left to protect, so navigation blockers
  // are skipped.
  const leave = () => navigate({ to: ORGANIZATION_MEMBERS_PATH, ignoreBlocker: true });
  const actions: PageActions = {
    cancel: {
      label: t(manages ? 'organizations.form.cancel' : 'organizations.invitation.backToMembers'),
      to: ORGANIZATION_MEMBERS_PATH,
    },
  };
  if (manages) {
    actions.save = {
      label: t('organizations.form.saveChanges'),
      disabled: !hasChanges(changes),
      // A failed update rejects before true is returned; the mutation keeps the same error, which
      // is shown below the edited part.
      onSave: async () => {
        await update({ organizationId: organization.id, memberId: member.id, changes });
        return true;
      },
      onSaved: leave,
    };
  }
  // Managers cannot remove themselves here. Their own role is likewise shown as text, with a hint
  // in place of the picker.
  const canRemove = manages && !isSelf;
  if (canRemove) {
    actions.destructive = {
      label: t('organizations.removeMember.action'),
      icon: UserMinus,
      onClick: () => removal.setIsOpen(true),
    };
  }
  // The access part has three outcomes: nothing when instances is null, a notice with a retry when
  // loading failed without data, and otherwise the table. A failed refetch with earlier data
  // therefore keeps the table on screen.
  return (
    <PageLayout
      header={{
        overline: t('organizations.memberPage.overline'),
        title: name || '—',
        avatar: { src: gravatarUrl(member.email), initials: initialsOf(name), highlight: isSelf },
        badges: [
          ...(isSelf ? [{ label: t('organizations.members.tag.you'), variant: 'success' as const }] : []),
          ...(member.external ? [{ label: t('organizations.members.tag.external'), variant: 'info' as const }] : []),
        ],
        meta: member.name && member.email ? [{ value: member.email, mono: true }] : undefined,
      }}
      actions={actions}
    >
      <EditedPart isSaving={isSaving}>
        <MembershipCard
          member={member}
          role={edited.role}
          onRoleChange={manages && !isSelf ? setRole : undefined}
          note={manages && isSelf ? t('organizations.memberPage.ownRoleHint') : undefined}
        />
        {instances?.isError && !instances.data ? (
          <NoticeBox
            text={t('organizations.profiles.error')}
            action={<RetryButton disabled={instances.isFetching} onClick={() => void instances.refetch()} />}
          />
        ) : (
          instances && (
            <MemberAccessTable
              rows={rows}
              edit={manages ? { inheritedRole: edited.role, onChange: setAccess } : undefined}
              description={manages ? t('organizations.memberPage.accessHint') : undefined}
            />
          )
        )}
      </EditedPart>
      {error && (
        <FailureLine ref={showWhole}>
          {t('organizations.memberPage.error', { detail: ipcErrorMessage(error) })}
        </FailureLine>
      )}
      {canRemove && (
        <RemoveMemberDialog
          organization={organization}
          member={member}
          open={removal.isOpen}
          onClose={() => removal.setIsOpen(false)}
          onRemoved={leave}
        />
      )}
    </PageLayout>
  );
}
