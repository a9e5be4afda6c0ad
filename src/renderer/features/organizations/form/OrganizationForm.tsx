/*
 * Creates an organization or edits an existing one, depending on whether one is passed in.
 * useDraft holds what is typed and merges in newer stored values while rendering;
 * useSaveOrganization turns that draft into a create, or into an update with just the differences.
 * The page layout gets the actions: save checks the name, sends the draft and then leaves, while
 * delete opens a dialog that leaves once it is done.
 */
import { useNavigate } from '@tanstack/react-router';
import { Trash2 } from 'lucide-react';
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { SaasOrganization } from '../../../../shared/saas-organization.ts';
import { Card } from '../../../components/Card.tsx';
import { PageLayout } from '../../../components/page/PageLayout.tsx';
import type { PageActions } from '../../../components/page/page-actions.ts';
import { Field } from '../../../components/ui/Field.tsx';
import { Input } from '../../../components/ui/Input.tsx';
import { showWhole } from '../../../lib/scroll-view.ts';
import '../../../components/ui/field-pair.css';
import { FailureLine } from '../../../components/FailureLine.tsx';
import { ipcErrorMessage } from '../../../lib/ipc-error-message.ts';
import { domainChanges } from '../domains.ts';
import { useCreateOrganization, useUpdateOrganization } from '../mutations.ts';
import { ORGANIZATIONS_PATH } from '../paths.ts';
import { DeleteOrganizationDialog } from './DeleteOrganizationDialog.tsx';
import { DomainFields } from './DomainFields.tsx';
import './OrganizationForm.css';
import {
  domainTexts,
  followStored,
  isEdited,
  type OrganizationDraft,
  organizationDraft,
} from './organization-draft.ts';

const MAX_NAME_LENGTH = 80;

export interface OrganizationFormProps {
  /** Left out for a new one. */
  organization?: SaasOrganization;
  /**
   * If neither this nor canEditDomains is set, the form has no save action and its cancel button
   * reads as going back.
   */
  canEditName: boolean;
  canEditDomains: boolean;
  canDelete?: boolean;
}

export function OrganizationForm({
  organization,
  canEditName,
  canEditDomains,
  canDelete = false,
}: OrganizationFormProps) {
  const { t } = useTranslation();
  const navigate = useNavigate();
  const [draft, setDraft] = useDraft(organization);
  const [isDeleting, setIsDeleting] = useState(false);
  const [isNameMissing, setIsNameMissing] = useState(false);
  const { save, isSaving, failure } = useSaveOrganization(organization, { canEditName, canEditDomains });

  // Counts only for a new organization. Comparing with an empty list gives the same entered
  // domains that a create would send, since a new draft has nothing stored.
  const isComplete = draft.name.trim() !== '' && domainChanges([], domainTexts(draft)).entered.length > 0;
  // Passes any navigation blocker, which could otherwise hold the page while the draft still
  // differs from what is stored.
  const leave = () => navigate({ to: ORGANIZATIONS_PATH, ignoreBlocker: true });
  const isReadOnly = !canEditName && !canEditDomains;
  const actions: PageActions = {
    cancel: { label: t(isReadOnly ? 'organizations.form.back' : 'organizations.form.cancel'), to: ORGANIZATIONS_PATH },
  };
  if (!isReadOnly) {
    actions.save = {
      label: t(organization ? 'organizations.form.saveChanges' : 'organizations.form.create'),
      disabled: organization ? !isEdited(draft) : !isComplete,
      onSave: async () => {
        // Needed even though save can be disabled: changing "Nordhaf" to blanks is an edit, so the
        // button is enabled, yet the trimmed name is empty. Whoever may edit only the domains is
        // not held up by the name.
        const isMissing = canEditName && draft.name.trim() === '';
        setIsNameMissing(isMissing);
        // Gives false without sending anything when the name is missing; otherwise passes on the
        // result of save, which is true or a rejection.
        return !isMissing && save(draft);
      },
      onSaved: leave,
    };
  }
  if (organization && canDelete) {
    // A missing count reads as 0 and leaves deletion enabled; a count of 2 disables it and appears
    // in the reason.
    const count = organization.instanceCount ?? 0;
    actions.destructive = {
      label: t('organizations.delete.action'),
      icon: Trash2,
      // Only opens the dialog; the deletion itself runs from there.
      onClick: () => setIsDeleting(true),
      disabled: count > 0,
      disabledReason: t('organizations.table.deleteHasProfiles', { count }),
    };
  }

  return (
    <PageLayout
      form
      header={{
        overline: t(organization ? 'organizations.form.overlineSettings' : 'organizations.form.overlineNew'),
        title: organization?.name ?? t('organizations.form.titleNew'),
        description: t(organization ? 'organizations.form.leadSettings' : 'organizations.form.leadNew'),
      }}
      actions={actions}
    >
      <Card title={t('organizations.form.sectionGeneral')} description={t('organizations.form.domainsHint')}>
        <div className="vr-field-pair vr-organization-fields">
          <Field
            label={t('organizations.form.nameLabel')}
            error={isNameMissing && draft.name.trim() === '' && t('organizations.form.nameRequired')}
          >
            <Input
              value={draft.name}
              maxLength={MAX_NAME_LENGTH}
              placeholder={t('organizations.form.namePlaceholder')}
              locked={!canEditName}
              readOnly={isSaving}
              autoFocus={canEditName}
              onChange={({ target }) => setDraft({ ...draft, name: target.value })}
            />
          </Field>
          <DomainFields
            fields={draft.domains}
            locked={!canEditDomains}
            isSaving={isSaving}
            canBeEmpty={organization !== undefined}
            onChange={(domains) => setDraft({ ...draft, domains })}
          />
        </div>
        {failure !== null && <FailureLine ref={showWhole}>{failure}</FailureLine>}
      </Card>
      {organization && (
        <DeleteOrganizationDialog
          organization={organization}
          open={isDeleting}
          onClose={() => setIsDeleting(false)}
          onDeleted={leave}
        />
      )}
    </PageLayout>
  );
}

/**
 * The initial draft is made once, so later changes of the organization come in through
 * followStored: an untouched name follows the stored one, an edited name stays.
 */
function useDraft(organization: SaasOrganization | undefined) {
  const [draft, setDraft] = useState(() => organizationDraft(organization));
  const current = organization ? followStored(draft, organization) : draft;
  // Setting state while rendering makes React render again at once with the merged draft. This
  // ends because followStored returns the very same object when nothing stored has changed; a
  // fresh copy each time would loop.
  if (current !== draft) setDraft(current);
  return [current, setDraft] as const;
}

/** Saves what may be edited, and tells whether it could; if not, why. */
function useSaveOrganization(
  organization: SaasOrganization | undefined,
  { canEditName, canEditDomains }: Pick<OrganizationFormProps, 'canEditName' | 'canEditDomains'>,
) {
  const { t } = useTranslation();
  const create = useCreateOrganization();
  const update = useUpdateOrganization();

  // An update carries changes rather than the whole organization, so domains that somebody else
  // added meanwhile are left alone.
  const send = (draft: OrganizationDraft) => {
    const name = draft.name.trim();
    // With a.example and b.example stored and a.example and c.example in the fields, this adds
    // c.example and removes b.example.
    const { entered, add, remove } = domainChanges(draft.stored.domains, domainTexts(draft));
    if (!organization) return create.mutateAsync({ name, domains: entered });
    // Spreading false adds no property, so a name that is unchanged or may not be edited is left
    // out. Domain lists are sent empty when they may not be edited.
    return update.mutateAsync({
      organizationId: organization.id,
      ...(canEditName && name !== draft.stored.name && { name }),
      addDomains: canEditDomains ? add : [],
      removeDomains: canEditDomains ? remove : [],
    });
  };
  // Both mutations are set up on each render, as hooks must be, but only the one that send uses
  // supplies the state.
  const { isPending: isSaving, error } = organization ? update : create;
  const failureKey = organization ? 'organizations.form.errorSave' : 'organizations.form.errorCreate';
  // Without an error, failure is the null of the mutation itself, which the form tests for before
  // drawing the line.
  return {
    save: async (draft: OrganizationDraft) => {
      // A refusal rejects here and reaches the caller, so true is returned only after the service
      // accepted; the same error also shows up in failure.
      await send(draft);
      return true;
    },
    isSaving,
    failure: error && t(failureKey, { detail: ipcErrorMessage(error) }),
  };
}
