/*
 * Renders the form that invites someone to an organization by email address. The outer component
 * settles whether there is an organization to invite to and whether the user manages it; otherwise
 * a notice takes the place of the form. The form checks the address against inviteFormSchema,
 * sends it through the useInviteMember mutation and then goes to the member list. A failed send
 * shows its reason below the field.
 */
import { zodResolver } from '@hookform/resolvers/zod';
import { useNavigate } from '@tanstack/react-router';
import { useForm } from 'react-hook-form';
import { useTranslation } from 'react-i18next';
import type { SaasOrganization } from '../../../../shared/saas-organization.ts';
import { Card } from '../../../components/Card.tsx';
import { FailureLine } from '../../../components/FailureLine.tsx';
import { PageLayout } from '../../../components/page/PageLayout.tsx';
import { guardedSubmit } from '../../../components/page/page-actions.ts';
import { Field } from '../../../components/ui/Field.tsx';
import { Input } from '../../../components/ui/Input.tsx';
import { ipcErrorMessage } from '../../../lib/ipc-error-message.ts';
import { showWhole } from '../../../lib/scroll-view.ts';
import { useValidationText } from '../../../lib/validation-text.ts';
import { useInviteMember } from '../mutations.ts';
import { PageNotice } from '../PageNotice.tsx';
import { ORGANIZATION_MEMBERS_PATH } from '../paths.ts';
import { isManager } from '../roles.ts';
import { usePageOrganization } from '../use-page-organization.tsx';
import './InviteMemberPage.css';
import { type InviteFormValues, inviteFormSchema } from './invite-form.ts';

export function InviteMemberPage() {
  const { t } = useTranslation();
  const { organization, notice } = usePageOrganization();
  if (notice) return <PageNotice {...notice} />;
  if (!isManager(organization)) return <PageNotice text={t('organizations.invite.notAllowed')} />;
  // The key remounts the form when the organization changes, so an address typed or a failure
  // shown for one organization is not carried over to another.
  return <InviteMemberForm key={organization.id} organization={organization} />;
}

function InviteMemberForm({ organization: { id, name } }: { organization: SaasOrganization }) {
  const { t } = useTranslation();
  const navigate = useNavigate();
  const validationText = useValidationText();
  const invite = useInviteMember();
  // The empty default makes watch('email') a string from the first render; with undefined, the
  // trim() that decides on the save button would throw.
  const { register, handleSubmit, watch, formState } = useForm<InviteFormValues>({
    resolver: zodResolver(inviteFormSchema),
    defaultValues: { email: '' },
  });
  // Resolves to true once the invitation is sent. A failed mutateAsync rejects before the return
  // is reached, and React Query keeps the same error in invite.error, from which the failure line
  // is drawn.
  const send = async ({ email }: InviteFormValues) => {
    await invite.mutateAsync({ organizationId: id, email });
    return true;
  };
  return (
    <PageLayout
      form
      header={{
        overline: t('organizations.invite.overline'),
        title: t('organizations.invite.title'),
        description: t('organizations.invite.lead', { name }),
      }}
      actions={{
        save: {
          label: t('organizations.invite.send'),
          disabled: watch('email').trim() === '',
          onSave: guardedSubmit(handleSubmit, send),
          // The typed address is still in the form at this point, so ignoreBlocker lets this
          // navigation pass any blocker that guards unsaved input.
          onSaved: () => navigate({ to: ORGANIZATION_MEMBERS_PATH, ignoreBlocker: true }),
        },
        cancel: { label: t('organizations.form.cancel'), to: ORGANIZATION_MEMBERS_PATH },
      }}
    >
      <Card title={t('organizations.invite.section')}>
        <div className="vr-invite-fields">
          <Field label={t('organizations.invite.emailLabel')} error={validationText(formState.errors.email?.message)}>
            <Input
              {...register('email')}
              type="email"
              autoFocus
              readOnly={invite.isPending}
              spellCheck={false}
              placeholder={t('organizations.invite.emailPlaceholder')}
            />
          </Field>
          <p className="vr-field-note">{t('organizations.invite.emailHint')}</p>
          {invite.error && (
            <FailureLine ref={showWhole}>
              {t('organizations.invite.error', { detail: ipcErrorMessage(invite.error) })}
            </FailureLine>
          )}
        </div>
      </Card>
    </PageLayout>
  );
}
