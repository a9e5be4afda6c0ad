/*
 * Draws the fields for the data folder and the port, both registered with the form that the parent
 * owns. The typed folder is compared with the stored one on each render, to swap the usual hint
 * for a warning that the records stay where they are.
 */
import type { UseFormReturn } from 'react-hook-form';
import { useTranslation } from 'react-i18next';
import type { Profile } from '../../../../shared/ipc-contracts/profiles.ts';
import { Card } from '../../../components/Card.tsx';
import { Field } from '../../../components/ui/Field.tsx';
import { Input } from '../../../components/ui/Input.tsx';
import { useDataDir } from '../../../lib/use-data-dir.ts';
import { useValidationText } from '../../../lib/validation-text.ts';
import '../../../components/ui/field-pair.css';
import type { ProfileFormValues } from './profile-form-values.ts';

/** Where the engine keeps its data and answers. */
export function RuntimeCard({ form, profile }: { form: UseFormReturn<ProfileFormValues>; profile?: Profile }) {
  const { t } = useTranslation();
  // Turns the translation key that the form schema gives as its message into text. Only the port
  // needs it here, since the folder has no rule to break.
  const validationText = useValidationText();
  // Asked with the stored profile, not with the typed text, so the folder named in the warning
  // doesn't follow the typing.
  const folder = useDataDir(profile);
  // Both sides are compared as the schema would save them: '/data ' against a stored '/data' is no
  // move. A missing stored folder counts as '', and a new profile has nothing to leave behind.
  const isMoving = profile !== undefined && form.watch('dataDir').trim() !== (profile.dataDir ?? '');
  return (
    <Card title={t('profiles.form.sectionRuntime')}>
      <div className="vr-field-pair">
        <Field
          label={t('profiles.form.dataDirLabel')}
          optional={t('profiles.form.optional')}
          hint={
            isMoving ? (
              <span className="vr-field-warning">{t('profiles.form.recordsStay', { folder })}</span>
            ) : (
              t('profiles.form.dataDirHelp')
            )
          }
        >
          <Input {...form.register('dataDir')} spellCheck={false} placeholder={t('profiles.form.dataDirPlaceholder')} />
        </Field>
        <Field
          label={t('profiles.form.portLabel')}
          optional={t('profiles.form.optional')}
          hint={t('profiles.form.portHelp')}
          error={validationText(form.formState.errors.port?.message)}
        >
          <Input {...form.register('port')} inputMode="numeric" placeholder={t('profiles.form.portPlaceholder')} />
        </Field>
      </div>
    </Card>
  );
}
