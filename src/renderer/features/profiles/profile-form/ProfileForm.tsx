/*
 * Puts the cards of a local profile's form together and saves them as one draft. A single
 * react-hook-form instance holds the values, while the choices of rules and samples live in hooks
 * that follow the chosen use case. Saving runs the form's validation, then the check of the rules,
 * then `applyProfile`, and navigates away only afterwards. Whether `profile` is given decides
 * between editing and creating, which changes the labels, the sample card, the schema lock and the
 * delete action.
 */
import { zodResolver } from '@hookform/resolvers/zod';
import { useNavigate } from '@tanstack/react-router';
import { Trash2 } from 'lucide-react';
import { useState } from 'react';
import { useForm } from 'react-hook-form';
import { useTranslation } from 'react-i18next';
import type { Profile } from '../../../../shared/ipc-contracts/profiles.ts';
import { LOCAL_TAGS } from '../../../../shared/profile-tags.ts';
import { useInstanceBadges } from '../../../components/instance-badges.ts';
import type { PageHeaderSpec } from '../../../components/page/PageHeader.tsx';
import { PageLayout } from '../../../components/page/PageLayout.tsx';
import { guardedSubmit } from '../../../components/page/page-actions.ts';
import { Notice } from '../../../components/ui/Notice.tsx';
import { useVandrel } from '../../../connection/VandrelStoreProvider.tsx';
import { ipcErrorMessage } from '../../../lib/ipc-error-message.ts';
import { showWhole } from '../../../lib/scroll-view.ts';
import { usePendingSampleImport } from '../../datasets/import/sample-import/PendingSampleImport.tsx';
import { DeleteProfileDialog, type DeleteTarget } from '../DeleteProfileDialog.tsx';
import { GeneralCard } from './GeneralCard.tsx';
import { formValues, type ProfileFormValues, profileDraft, profileFormSchema } from './profile-form-values.ts';
import { ReviewCard } from './ReviewCard.tsx';
import { RulesCard } from './RulesCard.tsx';
import { RuntimeCard } from './RuntimeCard.tsx';
import { SampleDataCard } from './SampleDataCard.tsx';
import { SchemaTiles } from './SchemaTiles.tsx';
import { useRuleChoice } from './use-rule-choice.ts';
import { useSampleChoice } from './use-sample-choice.ts';

/** Creates a local profile, or changes the given one. */
export function ProfileForm({ profile, header }: { profile?: Profile; header?: PageHeaderSpec }) {
  const { t } = useTranslation();
  const navigate = useNavigate();
  const { applyProfile } = useVandrel();
  const badges = useInstanceBadges(LOCAL_TAGS);
  const [saveError, setSaveError] = useState<string | null>(null);
  // Null keeps the delete dialog without a target; the button in the header sets one.
  const [deleting, setDeleting] = useState<DeleteTarget | null>(null);

  // react-hook-form resets the form whenever `values` change, unlike with default values. Because
  // dirty values are kept, a name that the user has edited survives such a reset, while untouched
  // fields take the new values.
  const form = useForm<ProfileFormValues>({
    resolver: zodResolver(profileFormSchema),
    // An engine that becomes ready meanwhile stores its port: saved over with the old one, it would start again.
    values: formValues(profile),
    resetOptions: { keepDirtyValues: true },
  });
  // Watching makes the form render again on a change, which the rules, the samples and the save
  // button depend on.
  const [name, useCaseId, disabledRules] = form.watch(['name', 'useCaseId', 'disabledRules']);
  const rules = useRuleChoice({
    useCaseId,
    disabled: disabledRules,
    // `setValue` doesn't mark a field as dirty by itself, and without that the save button of an
    // existing profile would stay disabled.
    onChange: (disabled) => form.setValue('disabledRules', disabled, { shouldDirty: true }),
  });

  const samples = useSampleChoice(useCaseId);
  const { setPending } = usePendingSampleImport();
  // Samples count for a new profile only, since the card to choose them isn't rendered for an
  // existing one.
  const isFilled = !profile && samples.isChosen;

  // Has three outcomes: true once saved, false when the rules don't pass their check, and a
  // rethrown error when applying fails. The rethrow matters, as the caller would otherwise take a
  // failed save for a finished one.
  const save = async (values: ProfileFormValues): Promise<boolean> => {
    // Removes the message of an earlier attempt, also when this one stops at the rules.
    setSaveError(null);
    if (!rules.check()) return false;
    try {
      const saved = await applyProfile(profileDraft(values, profile?.id));
      // Has to wait for `applyProfile`, because a new profile's id is known only from its result.
      if (isFilled) setPending(saved.profile.id);
      return true;
    } catch (error) {
      setSaveError(ipcErrorMessage(error));
      throw error;
    }
  };

  return (
    <PageLayout
      form
      header={
        header ?? {
          overline: t('profiles.form.overlineEdit'),
          title: t('profiles.form.titleEdit'),
          badges,
          description: t('profiles.form.lead'),
        }
      }
      actions={{
        save: {
          label: t(profile ? 'profiles.form.saveChanges' : 'profiles.form.createProfile'),
          disabled: profile ? !form.formState.isDirty : name.trim() === '',
          onSave: guardedSubmit(form.handleSubmit, save),
          // The samples are imported there as soon as the engine is ready.
          onSaved: () => navigate({ to: isFilled ? '/exploration' : '/profiles', ignoreBlocker: true }),
        },
        cancel: { label: t('profiles.form.cancel'), to: '/profiles' },
        destructive: profile && {
          label: t('profiles.delete.title'),
          icon: Trash2,
          // Only opens the dialog; nothing is deleted by this click.
          onClick: () => setDeleting({ id: profile.id, name: profile.name, kind: 'local' }),
        },
      }}
    >
      <SchemaTiles
        value={useCaseId}
        isLocked={profile !== undefined}
        onChange={(schema) => {
          // Rules were switched off for the former schema, so the choice of them starts over along
          // with the new one. Marking the value as dirty also keeps it when `values` change.
          form.setValue('useCaseId', schema, { shouldDirty: true });
          rules.enableAll();
        }}
      />
      <GeneralCard
        register={form.register}
        errors={form.formState.errors}
        placeholders={{ name: t('profiles.form.namePlaceholder'), note: t('profiles.form.descriptionPlaceholder') }}
        autoFocus={!profile}
      />
      <RuntimeCard form={form} {...(profile && { profile })} />
      {!profile && <SampleDataCard samples={samples} />}
      <RulesCard rules={rules} />
      <ReviewCard form={form} />
      {saveError && <Notice ref={showWhole}>{t('profiles.unmanagedForm.error', { detail: saveError })}</Notice>}
      {/* The route leaves this page when its profile is gone. */}
      <DeleteProfileDialog target={deleting} onClose={() => setDeleting(null)} />
    </PageLayout>
  );
}
