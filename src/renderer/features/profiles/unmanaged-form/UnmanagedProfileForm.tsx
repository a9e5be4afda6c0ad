/*
 * Joins three states on one page: the form's values, the connection test and the field mapping. A
 * test that passes hands what it found to the mapping, and unlocks the mapping card and saving.
 * Editing a connection field locks both again until the values match a passed test. Saving puts
 * the form and the mapping into one input for the bridge, then goes to the list of profiles, while
 * a failure stays on the page as a notice.
 */
import { zodResolver } from '@hookform/resolvers/zod';
import { useNavigate } from '@tanstack/react-router';
import { useState } from 'react';
import { useForm } from 'react-hook-form';
import { useTranslation } from 'react-i18next';
import type { UnmanagedProfile } from '../../../../shared/ipc-contracts/self-run-profiles.ts';
import type { PageHeaderSpec } from '../../../components/page/PageHeader.tsx';
import { PageLayout } from '../../../components/page/PageLayout.tsx';
import { guardedSubmit } from '../../../components/page/page-actions.ts';
import { Notice } from '../../../components/ui/Notice.tsx';
import { vandrelBridge } from '../../../lib/bridge.ts';
import { ipcErrorMessage } from '../../../lib/ipc-error-message.ts';
import { showWhole } from '../../../lib/scroll-view.ts';
import { FieldMappingCard } from '../field-mapping/FieldMappingCard.tsx';
import { useFieldMappingState } from '../field-mapping/use-field-mapping-state.ts';
import { GeneralCard } from '../profile-form/GeneralCard.tsx';
import { ConnectionCard } from './ConnectionCard.tsx';
import { formValues, profileDraft, type UnmanagedFormValues, unmanagedFormSchema } from './unmanaged-form-values.ts';
import { useConnectionTest } from './use-connection-test.ts';

/** Adds a deployment that the user runs, or changes the given one: only with a connection that was seen to work. */
export function UnmanagedProfileForm({ profile, header }: { profile?: UnmanagedProfile; header: PageHeaderSpec }) {
  const { t } = useTranslation();
  const navigate = useNavigate();
  const [submitError, setSubmitError] = useState<string | null>(null);
  // The defaults are taken on the first render, and isDirty compares with them.
  const form = useForm<UnmanagedFormValues>({
    resolver: zodResolver(unmanagedFormSchema),
    defaultValues: formValues(profile),
  });
  const mapping = useFieldMappingState(profile?.id);
  // The mapping has to be set up before this, since the test passes what it finds to applyProbe.
  const test = useConnectionTest(form, { profile, onFound: mapping.applyProbe });
  const { errors, isDirty, isSubmitting } = form.formState;
  // A stored profile needs a change in the form or in the mapping, a new one only a name: ' '
  // trims to '' and leaves saving disabled.
  const isWorthSaving = profile ? isDirty || mapping.changed : form.watch('name').trim() !== '';

  const save = async (values: UnmanagedFormValues): Promise<boolean> => {
    setSubmitError(null);
    // With a connection that hasn't passed, nothing is sent and the answer is false.
    if (!test.isTested) return false;
    const fieldRoles = mapping.toRoles();
    const goldenFields = mapping.toGoldenSelection();
    // What is empty is left out, not sent as empty: without a typed secret the input has no
    // clientSecret at all, so an update doesn't carry a blank one.
    const input = {
      draft: profileDraft(values),
      ...(values.clientSecret && { clientSecret: values.clientSecret }),
      ...(fieldRoles && { fieldRoles }),
      ...(goldenFields && { goldenFields }),
    };
    const { unmanaged } = vandrelBridge().external;
    try {
      await (profile ? unmanaged.update({ id: profile.id, ...input }) : unmanaged.create(input));
      return true;
    } catch (error) {
      setSubmitError(ipcErrorMessage(error));
      // Thrown on after it is kept for the notice, so that the promise rejects and the failure
      // can't pass for a save.
      throw error;
    }
  };

  const hint = () => {
    // Why a test failed stands beside its button.
    if (test.isTested || test.result?.ok === false) return {};
    // A stored profile starts out as tested, so when it isn't any more, its connection was edited.
    // A new one is stale only after a test has run; before that, one is simply required.
    const isStale = profile !== undefined || test.wasRun;
    return { hint: t(`profiles.unmanagedForm.${isStale ? 'testStale' : 'testRequired'}`) };
  };
  const saveLabel = () => {
    if (isSubmitting) return t('profiles.unmanagedForm.creating');
    return t(profile ? 'profiles.form.saveChanges' : 'profiles.unmanagedForm.create');
  };
  return (
    <PageLayout
      form
      header={header}
      actions={{
        save: {
          label: saveLabel(),
          disabled: !test.isTested || !isWorthSaving,
          ...hint(),
          onSave: guardedSubmit(form.handleSubmit, save),
          // The form isn't reset after a save and still counts as changed, so this navigation
          // skips the blockers.
          onSaved: () => navigate({ to: '/profiles', ignoreBlocker: true }),
        },
        cancel: { label: t('profiles.form.cancel'), to: '/profiles' },
      }}
    >
      <GeneralCard
        register={form.register}
        errors={errors}
        placeholders={{
          name: t('profiles.unmanagedForm.namePlaceholder'),
          note: t('profiles.unmanagedForm.descriptionPlaceholder'),
        }}
        autoFocus
      />
      <ConnectionCard form={form} test={test} isNew={!profile} />
      {test.isTested && <FieldMappingCard {...mapping.cardProps} profileId={profile?.id} />}
      {submitError !== null && (
        <Notice ref={showWhole}>{t('profiles.unmanagedForm.error', { detail: submitError })}</Notice>
      )}
    </PageLayout>
  );
}
