/*
 * Edits a cloud instance in one form with two kinds of changes: the name, held by react-hook-form,
 * and the field mapping, held by useFieldMappingState. Saving writes them one after another
 * through the bridge, and both saving and a finished transfer lead back to the profiles. What is
 * offered depends on the viewer's rights, which useInstanceRights gathers from the account, the
 * organizations and the simple UI state. A refused save shows its reason in the name card,
 * whichever step it came from.
 */
import { zodResolver } from '@hookform/resolvers/zod';
import { useNavigate } from '@tanstack/react-router';
import { ArrowLeftRight } from 'lucide-react';
import { useState } from 'react';
import { useForm } from 'react-hook-form';
import { useTranslation } from 'react-i18next';
import { instanceTags } from '../../../../shared/profile-tags.ts';
import { isAdminAccount, type SaasInstance } from '../../../../shared/saas-account.ts';
import type { SaasOrganizationMember } from '../../../../shared/saas-organization.ts';
import { useAuth } from '../../../account/AuthProvider.tsx';
import { useOrganization, useOrganizations } from '../../../account/organization-queries.ts';
import { EditedPart } from '../../../components/EditedPart.tsx';
import { useInstanceBadges } from '../../../components/instance-badges.ts';
import { PageLayout } from '../../../components/page/PageLayout.tsx';
import { guardedSubmit } from '../../../components/page/page-actions.ts';
import { vandrelBridge } from '../../../lib/bridge.ts';
import { ipcErrorMessage } from '../../../lib/ipc-error-message.ts';
import { useSimpleUi } from '../../../providers/simple-ui/SimpleUiProvider.tsx';
import { isManager } from '../../organizations/roles.ts';
import { ProfileTransfer } from '../../organizations/transfer/ProfileTransfer.tsx';
import { FieldMappingCard } from '../field-mapping/FieldMappingCard.tsx';
import { useFieldMappingState } from '../field-mapping/use-field-mapping-state.ts';
import { ConfigurationCard } from './ConfigurationCard.tsx';
import { type ExternalInstanceFormValues, externalInstanceFormSchema, InstanceNameCard } from './InstanceNameCard.tsx';
import { instanceRights } from './instance-rights.ts';
import '../../../components/ui/field-pair.css';

/**
 * One shared array, so that ProfileTransfer gets the same reference on each render until the
 * members are loaded.
 */
const NO_MEMBERS: readonly SaasOrganizationMember[] = [];

/** Changes a cloud instance: its name in the account, and on this computer what its fields mean. */
export function ExternalInstanceForm({ instance }: { instance: SaasInstance }) {
  const { t } = useTranslation();
  const navigate = useNavigate();
  const { id, name, hosting = 'managed', organizationId = null } = instance;
  const badges = useInstanceBadges(instanceTags(hosting));
  const { mayRename, mayTransfer } = useInstanceRights(instance);
  // The owning organization's members are needed for a transfer alone, so its id is passed on only
  // where one may take place.
  const owner = useOrganization(mayTransfer && organizationId ? organizationId : '');
  const [isTransferring, setIsTransferring] = useState(false);
  const [saveError, setSaveError] = useState<string | null>(null);
  // Because the name is passed as values, the form follows an instance that is read again.
  // keepDirtyValues leaves a name alone that the user has already changed.
  const form = useForm<ExternalInstanceFormValues>({
    resolver: zodResolver(externalInstanceFormSchema),
    values: { name },
    resetOptions: { keepDirtyValues: true },
  });
  const { isDirty, isSubmitting } = form.formState;
  const mapping = useFieldMappingState(id);

  // The steps run in order and aren't undone: if setting the roles fails, a new name is already
  // stored, and the golden fields aren't written.
  const save = async ({ name: newName }: ExternalInstanceFormValues): Promise<boolean> => {
    setSaveError(null);
    const { saas, external } = vandrelBridge();
    try {
      if (mayRename) {
        // The rename is sent even for an unchanged name, and a refusal matters only if the name
        // differs. With "Claims" left as it is, the error is dropped and the mapping is still
        // saved. With "Claims" changed to "Claims 2", it is thrown and the mapping isn't written.
        await saas.renameInstance(id, newName).catch((error) => {
          // Not every role is known here. Whoever may not rename keeps the name, and can still map the fields.
          if (newName !== name) throw error;
        });
      }
      // A mapping part that yields nothing to store is skipped, so saving a name alone doesn't
      // touch the roles or the golden fields.
      const roles = mapping.toRoles();
      if (roles) await external.setFieldRoles(id, roles);
      const goldenFields = mapping.toGoldenSelection();
      if (goldenFields) await external.setGoldenFields(id, goldenFields);
    } catch (error) {
      setSaveError(ipcErrorMessage(error));
      // Thrown again after it is shown, so that a failed save doesn't resolve like a successful
      // one.
      throw error;
    }
    return true;
  };

  // Also used after a transfer, when edits may still be unsaved. ignoreBlocker lets the navigation
  // pass the router's blockers.
  const leave = () => navigate({ to: '/profiles', ignoreBlocker: true });
  return (
    <PageLayout
      form
      header={{
        overline: t('profiles.form.overlineEdit'),
        title: t('profiles.form.titleEdit'),
        badges,
        description: t('profiles.externalForm.lead'),
      }}
      actions={{
        save: {
          label: t('profiles.form.saveChanges'),
          disabled: !isDirty && !mapping.changed,
          onSave: guardedSubmit(form.handleSubmit, save),
          onSaved: leave,
        },
        cancel: { label: t('profiles.form.cancel'), to: '/profiles' },
        ...(mayTransfer && {
          destructive: {
            label: t('organizations.transfer.action'),
            icon: ArrowLeftRight,
            onClick: () => setIsTransferring(true),
          },
        }),
      }}
    >
      <div className="vr-field-pair">
        <InstanceNameCard form={form} isLocked={!mayRename} saveError={saveError} />
        <ConfigurationCard instanceId={id} />
      </div>
      <EditedPart isSaving={isSubmitting}>
        <FieldMappingCard {...mapping.cardProps} profileId={id} />
      </EditedPart>
      {mayTransfer && (
        <ProfileTransfer
          profile={instance}
          ownerOrganizationId={organizationId}
          members={owner.data?.members ?? NO_MEMBERS}
          open={isTransferring}
          onClose={() => setIsTransferring(false)}
          onTransferred={leave}
        />
      )}
    </PageLayout>
  );
}

/**
 * Collects what instanceRights needs to know about the viewer. Until the organizations are loaded,
 * none is found for the instance, and a role that isn't in the map stays undefined. The rights can
 * therefore change between renders as the data arrives.
 */
function useInstanceRights(instance: SaasInstance) {
  const isPlatformAdmin = isAdminAccount(useAuth().account);
  const { simple, roleByProfileId } = useSimpleUi();
  const { data: organizations } = useOrganizations();
  return instanceRights(instance, {
    isPlatformAdmin,
    managesOwner: isManager(organizations?.find(({ id }) => id === instance.organizationId)),
    role: roleByProfileId.get(instance.id),
    hasFullUi: !simple,
  });
}
