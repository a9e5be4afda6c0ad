/*
 * Renders the card with a profile's name and note, while values, validation and errors stay with
 * the form that passes in `register` and `errors`.
 */
import type { FieldErrors, UseFormRegisterReturn } from 'react-hook-form';
import { useTranslation } from 'react-i18next';
import { Card } from '../../../components/Card.tsx';
import { Field } from '../../../components/ui/Field.tsx';
import { Input } from '../../../components/ui/Input.tsx';
import { useValidationText } from '../../../lib/validation-text.ts';
import '../../../components/ui/field-pair.css';

/** What every kind of profile is called by. */
export function GeneralCard({
  register,
  errors,
  placeholders,
  autoFocus,
}: {
  /**
   * Typed by the two field names alone and not by a whole form's values, so that forms with
   * different other fields can share this card.
   */
  register: (field: 'name' | 'note') => UseFormRegisterReturn;
  /**
   * The messages aren't shown as they are: each goes through `validationText` first.
   */
  errors: FieldErrors<{ name: string; note: string }>;
  placeholders: { name: string; note: string };
  /**
   * ProfileForm sets this only for a new profile, so that opening an existing one doesn't put the
   * cursor into its name.
   */
  autoFocus: boolean;
}) {
  const { t } = useTranslation();
  const validationText = useValidationText();
  return (
    <Card title={t('profiles.form.sectionGeneral')}>
      <div className="vr-field-pair">
        <Field label={t('profiles.form.nameLabel')} error={validationText(errors.name?.message)}>
          <Input {...register('name')} autoFocus={autoFocus} placeholder={placeholders.name} />
        </Field>
        <Field
          label={t('profiles.form.descriptionLabel')}
          optional={t('profiles.form.optional')}
          hint={t('profiles.form.descriptionHelp')}
          error={validationText(errors.note?.message)}
        >
          <Input {...register('note')} placeholder={placeholders.note} />
        </Field>
      </div>
    </Card>
  );
}
