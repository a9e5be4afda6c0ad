/*
 * Takes an instance id, checks it and hands it to attachInstance, then keeps the outcome for
 * AttachProblem to show below the card. The schema trims and validates the id before attach sees
 * it. Two pieces of state outlive a submit: the outcome itself, and the id that was attached,
 * which decides whether leaving the page still needs a prompt.
 */
import { zodResolver } from '@hookform/resolvers/zod';
import { useNavigate } from '@tanstack/react-router';
import { useState } from 'react';
import { useForm } from 'react-hook-form';
import { useTranslation } from 'react-i18next';
import { z } from 'zod';
import { isSaasInstanceId } from '../../../../shared/profile-ids.ts';
import { type AttachOutcome, AttachProblem, attachInstance } from '../../../components/attach-instance.tsx';
import { Card } from '../../../components/Card.tsx';
import type { PageHeaderSpec } from '../../../components/page/PageHeader.tsx';
import { PageLayout } from '../../../components/page/PageLayout.tsx';
import { guardedSubmit } from '../../../components/page/page-actions.ts';
import { Field } from '../../../components/ui/Field.tsx';
import { Input } from '../../../components/ui/Input.tsx';
import { useValidationText } from '../../../lib/validation-text.ts';
import './AttachedInstanceForm.css';

/**
 * Trimming comes before the check, so an id pasted with spaces around it passes. The message is a
 * translation key that validationText receives at the field.
 */
const attachedFormSchema = z.object({
  instanceId: z.string().trim().refine(isSaasInstanceId, 'profiles.attachedForm.idInvalid'),
});
type AttachedFormValues = z.infer<typeof attachedFormSchema>;

/** Attaches an instance of another account by its id. */
export function AttachedInstanceForm({ header }: { header: PageHeaderSpec }) {
  const { t } = useTranslation();
  const navigate = useNavigate();
  const validationText = useValidationText();
  const form = useForm<AttachedFormValues>({
    resolver: zodResolver(attachedFormSchema),
    defaultValues: { instanceId: '' },
  });
  const { errors, isSubmitting } = form.formState;
  const [outcome, setOutcome] = useState<AttachOutcome | null>(null);
  const [attachedId, setAttachedId] = useState<string | null>(null);
  // Trimmed like the schema does it, so it can be compared with attachedId: with " abc " in the
  // input both are "abc". An input of nothing but spaces counts as empty and keeps the button
  // disabled.
  const typedId = form.watch('instanceId').trim();

  const attach = async ({ instanceId: id }: AttachedFormValues): Promise<boolean> => {
    // Clears the last attempt's outcome, so that an old problem doesn't stand there while the new
    // attempt runs.
    setOutcome(null);
    const reached = await attachInstance(id);
    setOutcome(reached);
    // Any outcome but 'error' means that the instance is attached, even without a connection. Its
    // id is kept then, but the result is true for 'connected' alone, so the user can still read
    // the problem.
    if (reached.kind !== 'error') setAttachedId(id);
    return reached.kind === 'connected';
  };
  return (
    <PageLayout
      form
      header={header}
      actions={{
        save: {
          label: t(isSubmitting ? 'profiles.attachedForm.attaching' : 'profiles.attachedForm.attach'),
          disabled: typedId === '',
          onSave: guardedSubmit(form.handleSubmit, attach),
          onSaved: () => navigate({ to: '/profiles', ignoreBlocker: true }),
          // What couldn't be connected is attached all the same: nothing is lost.
          ...(typedId === attachedId && { prompt: false }),
        },
        cancel: { label: t('profiles.form.cancel'), to: '/profiles' },
      }}
    >
      <Card title={t('profiles.attachedForm.sectionInstance')}>
        <Field
          label={t('profiles.attachedForm.idLabel')}
          hint={t('profiles.attachedForm.idHelp')}
          error={validationText(errors.instanceId?.message)}
        >
          <Input
            {...form.register('instanceId')}
            className="vr-instance-id"
            autoFocus
            readOnly={isSubmitting}
            spellCheck={false}
            autoComplete="off"
            placeholder={t('profiles.attachedForm.idPlaceholder')}
          />
        </Field>
      </Card>
      <AttachProblem outcome={outcome} />
    </PageLayout>
  );
}
