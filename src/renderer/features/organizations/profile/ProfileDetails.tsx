/*
 * Renders one profile as a page of edits that stay local until the save button sends them. Name,
 * protection and member access come from useProfileEdits, options and location from
 * useDeploymentEdits; their changes are merged into one object for useSaveProfile. Two separate
 * rights decide what can be edited: managing the organization, and being MAINTAINER on the
 * instance. A completed save or transfer leads back to the list of profiles, while a refused save
 * puts its message below the edited part.
 */
import { useNavigate } from '@tanstack/react-router';
import { ArrowLeftRight } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import type { SaasOrganizationInstance, SaasOrganizationWithPeople } from '../../../../shared/saas-organization.ts';
import { useInstanceSettings } from '../../../account/organization-queries.ts';
import { EditedPart } from '../../../components/EditedPart.tsx';
import { FailureLine } from '../../../components/FailureLine.tsx';
import { PageLayout } from '../../../components/page/PageLayout.tsx';
import type { PageActions } from '../../../components/page/page-actions.ts';
import { ipcErrorMessage } from '../../../lib/ipc-error-message.ts';
import { showWhole } from '../../../lib/scroll-view.ts';
import { useLatestCallback } from '../../../lib/use-latest-callback.ts';
import { useLocale } from '../../../providers/LocaleProvider.tsx';
import { DeploymentSection } from '../deployment/DeploymentSection.tsx';
import { useDeploymentEdits } from '../deployment/use-deployment-edits.ts';
import { ORGANIZATION_PROFILES_PATH } from '../paths.ts';
import { isManager } from '../roles.ts';
import { ProfileTransfer } from '../transfer/ProfileTransfer.tsx';
import type { SubjectDialog } from '../use-subject.ts';
import { ProfileCard } from './ProfileCard.tsx';
import { ProfileMembersTable } from './ProfileMembersTable.tsx';
import { useProfileEdits } from './use-profile-edits.ts';
import { hasProfileChanges, useSaveProfile } from './use-save-profile.ts';

export interface ProfileDetailsProps {
  organization: SaasOrganizationWithPeople;
  instance: SaasOrganizationInstance;
  /**
   * Open state of the transfer dialog, held by the caller and shared by the header button and the
   * dialog.
   */
  transfer: SubjectDialog;
}

export function ProfileDetails({ organization, instance, transfer }: ProfileDetailsProps) {
  const { t } = useTranslation();
  const navigate = useNavigate();
  const manages = isManager(organization);
  // Renaming goes by the role on this instance: a manager of the organization who isn't MAINTAINER
  // here gets no onNameChange.
  const mayRename = instance.viewerRole === 'MAINTAINER';
  // A manager may have no role on the profile itself. Protection and access can then still be
  // edited, but the deployment section is left out.
  const reaches = instance.viewerRole !== null;
  const settings = useInstanceSettings(instance.id, useLocale().resolved, reaches);
  const deployment = useDeploymentEdits(instance, settings.data);
  const edits = useProfileEdits(instance, organization.members);
  // The profile edits carry neither flags nor location; the deployment edits add them, which
  // completes the ProfileChanges that the check and the save take.
  const changes = { ...edits.changes, ...deployment.changes };
  const { mutateAsync: save, isPending: isSaving, error } = useSaveProfile(organization.id, instance.id);
  // ProfileMembersTable is memoized and also uses this handler as a memo dependency, so a new
  // function on each render would make the table render with every keystroke in the name.
  const setAccess = useLatestCallback(edits.setAccess);

  // Passes by navigation blockers, so edits that have just been saved can't hold up the way back.
  const leave = () => navigate({ to: ORGANIZATION_PROFILES_PATH, ignoreBlocker: true });
  const maySave = manages || mayRename;
  const actions: PageActions = {
    cancel: {
      label: t(maySave ? 'organizations.form.cancel' : 'organizations.profilePage.backToProfiles'),
      to: ORGANIZATION_PROFILES_PATH,
    },
  };
  if (maySave) {
    // Disabled while the deployment input is invalid or nothing differs. Adding a space to the end
    // of the name, for instance, trims back to the loaded name and doesn't enable the button.
    actions.save = {
      label: t('organizations.form.saveChanges'),
      disabled: deployment.isInvalid || !hasProfileChanges(changes),
      // A refused step makes mutateAsync reject, so true is returned only once the whole sequence
      // has gone through.
      onSave: async () => {
        await save(changes);
        return true;
      },
      onSaved: leave,
    };
  }
  if (manages) {
    actions.destructive = {
      label: t('organizations.transfer.action'),
      icon: ArrowLeftRight,
      // Only opens the dialog, which is rendered further down under the same condition.
      onClick: () => transfer.setIsOpen(true),
    };
  }
  return (
    <PageLayout
      header={{
        overline: t('organizations.profilePage.overline'),
        title: instance.name,
        description: t('organizations.profilePage.lead'),
      }}
      actions={actions}
    >
      <EditedPart isSaving={isSaving}>
        <ProfileCard
          instance={instance}
          name={edits.name}
          onNameChange={mayRename ? edits.setName : undefined}
          isProtected={edits.isProtected}
          onProtectionChange={manages && !isSaving ? edits.setIsProtected : undefined}
        />
        <ProfileMembersTable
          organization={organization}
          instance={instance}
          access={edits.access}
          onAccessChange={manages ? setAccess : undefined}
        />
        {reaches && (
          <DeploymentSection
            instance={instance}
            query={settings}
            flagEdits={deployment.flagEdits}
            onFlagEditsChange={deployment.setFlagEdits}
            location={deployment.location}
            onLocationChange={deployment.setLocation}
            isReadOnly={isSaving || !maySave}
          />
        )}
      </EditedPart>
      {error && (
        <FailureLine ref={showWhole}>
          {t('organizations.memberPage.error', { detail: ipcErrorMessage(error) })}
        </FailureLine>
      )}
      {manages && (
        <ProfileTransfer
          profile={instance}
          ownerOrganizationId={organization.id}
          members={organization.members}
          open={transfer.isOpen}
          onClose={() => transfer.setIsOpen(false)}
          onTransferred={leave}
        />
      )}
    </PageLayout>
  );
}
