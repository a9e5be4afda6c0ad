/*
 * Asks for the organization's name to be typed before it is deleted. ConfirmDialog gets the
 * deletion as a promise, then calls onDeleted once done, or words the failure through failureText.
 */
import { useTranslation } from 'react-i18next';
import type { SaasOrganization } from '../../../../shared/saas-organization.ts';
import { ConfirmDialog } from '../../../components/ConfirmDialog.tsx';
import { useDeleteOrganization } from '../mutations.ts';
import { matchesShownName } from '../shown-name.ts';

export interface DeleteOrganizationDialogProps {
  organization: SaasOrganization;
  open: boolean;
  onClose: () => void;
  /**
   * Kept apart from onClose, so that the parent can leave the page after a deletion but merely
   * hide the dialog otherwise.
   */
  onDeleted: () => void;
}

export function DeleteOrganizationDialog({ organization, open, onClose, onDeleted }: DeleteOrganizationDialogProps) {
  const { t } = useTranslation();
  // The promise of mutateAsync lets the dialog wait and learn of a failure; mutate would return
  // nothing.
  const { mutateAsync: remove } = useDeleteOrganization();
  const { id, name } = organization;
  return (
    <ConfirmDialog
      open={open}
      title={t('organizations.delete.title')}
      body={t('organizations.delete.body', { name })}
      typed={{
        label: t('organizations.delete.confirmLabel', { name }),
        // Compares with the same name that the label asks for.
        isRight: (text) => matchesShownName(text, name),
      }}
      labels={{
        cancel: t('organizations.form.cancel'),
        confirm: t('organizations.delete.confirm'),
        running: t('organizations.delete.deleting'),
      }}
      onConfirm={() => remove(id)}
      onDone={onDeleted}
      failureText={(detail) => t('organizations.delete.error', { detail })}
      onClose={onClose}
    />
  );
}
