import type { UseFormReturn } from 'react-hook-form';
import { useTranslation } from 'react-i18next';
import { Card } from '../../../components/Card.tsx';
import { Field } from '../../../components/ui/Field.tsx';
import { Input } from '../../../components/ui/Input.tsx';
import { useValidationText } from '../../../lib/validation-text.ts';
import './field-pair.css';
import type { ProfileFormValues } from './profile-form-values.ts';

export function GeneralCard({ form, isNew }: { form: UseFormReturn<ProfileFormValues>; isNew: boolean }) {
  const { t } = useTranslation();
  const validationText = useValidationText();
  const { errors } = form.formState;
  return (
    <Card title={t('profiles.form.sectionGeneral')}>
      <div className="vr-field-pair">
        <Field label={t('profiles.form.nameLabel')} error={validationText(errors.name?.message)}>
          <Input {...form.register('name')} autoFocus={isNew} placeholder={t('profiles.form.namePlaceholder')} />
        </Field>
        <Field
          label={`${t('profiles.form.descriptionLabel')} ${t('profiles.form.optional')}`}
          hint={t('profiles.form.descriptionHelp')}
          error={validationText(errors.note?.message)}
        >
          <Input {...form.register('note')} placeholder={t('profiles.form.descriptionPlaceholder')} />
        </Field>
      </div>
    </Card>
  );
}
