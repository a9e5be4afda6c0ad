/*
 * Draws the four connection fields and, below them, the button that tests them with the outcome
 * beside it. Values, errors and the state of the test belong to the caller, so the card keeps
 * nothing itself. Typing goes into the form through register, and the test then reads its values
 * from that form, not from the card.
 */
import type { UseFormReturn } from 'react-hook-form';
import { useTranslation } from 'react-i18next';
import { Card } from '../../../components/Card.tsx';
import { Button } from '../../../components/ui/Button.tsx';
import { Field } from '../../../components/ui/Field.tsx';
import { Input } from '../../../components/ui/Input.tsx';
import { Spinner } from '../../../components/ui/Spinner.tsx';
import { useValidationText } from '../../../lib/validation-text.ts';
import '../../../components/ui/field-pair.css';
import './ConnectionCard.css';
import { SecretInput } from './SecretInput.tsx';
import { TestResult } from './TestResult.tsx';
import { CONNECTION_FIELDS, type UnmanagedFormValues } from './unmanaged-form-values.ts';
import type { ConnectionTest } from './use-connection-test.ts';

/** Where a deployment answers and how the program signs in there, with the proof that it works. */
export function ConnectionCard({
  form,
  test,
  isNew,
}: {
  form: UseFormReturn<UnmanagedFormValues>;
  /**
   * Its result is there only while the typed values are those it was got with: an edit takes the
   * outcome away, and undoing the edit brings it back.
   */
  test: ConnectionTest;
  /**
   * Changes only the wording of the secret field, which starts empty for a stored profile too.
   */
  isNew: boolean;
}) {
  const { t } = useTranslation();
  const validationText = useValidationText();
  const text = (key: string) => t(`profiles.unmanagedForm.${key}`);
  // The schema and the connection test set translation keys as messages. A field without an error
  // passes undefined.
  const errorOf = (field: (typeof CONNECTION_FIELDS)[number]) => validationText(form.formState.errors[field]?.message);
  // With a token address alone the error stands at clientId, yet emptying tokenUrl cures it as
  // well. So a change in one field clears the errors of all four.
  const register = (field: (typeof CONNECTION_FIELDS)[number]) => ({
    // What a test found wrong may be put right in another field.
    ...form.register(field, { onChange: () => form.clearErrors([...CONNECTION_FIELDS]) }),
    spellCheck: false,
  });
  // For a stored profile this follows the words on keeping the secret, so both hints share one
  // text.
  const secretHelp = text('clientSecretHelp');
  return (
    <Card title={text('sectionConnection')}>
      <div className="vr-field-pair">
        <Field label={text('apiUrlLabel')} hint={text('apiUrlHelp')} error={errorOf('apiUrl')}>
          <Input {...register('apiUrl')} placeholder={text('apiUrlPlaceholder')} />
        </Field>
        <Field label={text('tokenUrlLabel')} hint={text('tokenUrlHelp')} error={errorOf('tokenUrl')}>
          <Input {...register('tokenUrl')} placeholder={text('tokenUrlPlaceholder')} />
        </Field>
        <Field label={text('clientIdLabel')} error={errorOf('clientId')}>
          <Input {...register('clientId')} autoComplete="off" placeholder={text('clientIdPlaceholder')} />
        </Field>
        <Field
          label={text('clientSecretLabel')}
          hint={isNew ? secretHelp : `${text('clientSecretKeep')} · ${secretHelp}`}
          error={errorOf('clientSecret')}
        >
          <SecretInput
            {...register('clientSecret')}
            autoComplete="off"
            placeholder={text(isNew ? 'clientSecretPlaceholder' : 'clientSecretKeep')}
          />
        </Field>
      </div>
      <hr />
      <div className="vr-connection-test">
        <Button variant="secondary" disabled={test.isTesting} onClick={() => void test.run()}>
          {test.isTesting && <Spinner />}
          {text(test.isTesting ? 'testing' : test.wasRun ? 'retest' : 'test')}
        </Button>
        {test.result && <TestResult result={test.result} />}
      </div>
    </Card>
  );
}
