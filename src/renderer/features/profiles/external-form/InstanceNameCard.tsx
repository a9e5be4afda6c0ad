/*
 * Shows the input for an instance's name and holds the schema that the name must meet. The form
 * object belongs to the parent, which submits it and passes in the error of the last save. The
 * card registers the input and shows two separate kinds of problems: validation at the field, and
 * a refused save below it.
 */
import type { UseFormReturn } from 'react-hook-form';
import { useTranslation } from 'react-i18next';
import { z } from 'zod';
import { Card } from '../../../components/Card.tsx';
import { FailureLine } from '../../../components/FailureLine.tsx';
import { Field } from '../../../components/ui/Field.tsx';
import { Input } from '../../../components/ui/Input.tsx';
import { showWhole } from '../../../lib/scroll-view.ts';
import { useValidationText } from '../../../lib/validation-text.ts';
import './InstanceNameCard.css';

/**
 * Trimming comes first, so a name of spaces alone is refused as missing, and the limit of 80
 * counts what is left after it. Submitted values are already trimmed.
 */
export const externalInstanceFormSchema = z.object({
  name: z.string().trim().min(1, 'profiles.form.nameRequired').max(80, 'profiles.form.nameTooLong'),
});
export type ExternalInstanceFormValues = z.infer<typeof externalInstanceFormSchema>;

export interface InstanceNameCardProps {
  form: UseFormReturn<ExternalInstanceFormValues>;
  /** For whoever may not rename the instance. */
  isLocked: boolean;
  /** Why the last save was refused. */
  saveError: string | null;
}

export function InstanceNameCard({ form, isLocked, saveError }: InstanceNameCardProps) {
  const { t } = useTranslation();
  const validationText = useValidationText();
  // While a save runs the input is read-only rather than disabled, so it keeps its value and its
  // focus.
  const { errors, isSubmitting } = form.formState;
  return (
    <Card title={t('profiles.externalForm.generalTitle')}>
      <Field
        label={t('profiles.form.nameLabel')}
        hint={isLocked && t('profiles.externalForm.nameLocked')}
        error={validationText(errors.name?.message)}
      >
        <Input
          {...form.register('name')}
          autoFocus={!isLocked}
          locked={isLocked}
          readOnly={isSubmitting}
          placeholder={t('profiles.form.namePlaceholder')}
        />
      </Field>
      {saveError !== null && (
        <div ref={showWhole} className="vr-save-error">
          <FailureLine>{t('profiles.externalForm.error', { detail: saveError })}</FailureLine>
        </div>
      )}
    </Card>
  );
}
