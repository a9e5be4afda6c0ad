/*
 * Shows the switch for customizing the rules and, while it is on, either a loading state, an empty
 * state or the matrix with its notes. All state lives in the `RuleChoice` that the parent passes
 * in.
 */
import { useTranslation } from 'react-i18next';
import { Card } from '../../../components/Card.tsx';
import { ViewState } from '../../../components/ui/ViewState.tsx';
import { showWhole } from '../../../lib/scroll-view.ts';
import { CheckboxRow } from '../CheckboxRow.tsx';
import { RuleMatrix } from './RuleMatrix.tsx';
import './RulesCard.css';
import type { RuleChoice } from './use-rule-choice.ts';

export function RulesCard({ rules }: { rules: RuleChoice }) {
  const { t } = useTranslation();
  return (
    <Card title={t('profiles.form.sectionRules')}>
      <CheckboxRow
        label={t('profiles.form.rules.toggleLabel')}
        description={t('profiles.form.rules.toggleHelp')}
        checked={rules.isCustomizing}
        onChange={rules.customize}
      />
      {rules.isCustomizing && <CustomRules rules={rules} />}
    </Card>
  );
}

function CustomRules({ rules }: { rules: RuleChoice }) {
  const { t } = useTranslation();
  // Undefined means not read yet. A failed read arrives as an empty list instead, so it ends in
  // the empty state below and doesn't load forever.
  if (!rules.groups) return <ViewState kind="loading">{t('profiles.form.rules.loading')}</ViewState>;
  // `every` is also true of an empty array, so having no groups and having only groups without
  // rules look the same.
  if (rules.groups.every((group) => group.rules.length === 0)) {
    return <ViewState kind="empty">{t('profiles.form.rules.none')}</ViewState>;
  }
  // `groups` is passed again after the spread because only `rules.groups` itself is known here to
  // be defined.
  return (
    <>
      <RuleMatrix {...rules} groups={rules.groups} />
      {rules.highlighted.length > 0 && (
        <p ref={showWhole} role="alert" className="vr-rules-note vr-tone-destructive">
          {t('profiles.form.rules.minOne')}
        </p>
      )}
      <p className="vr-rules-note">{t('profiles.form.rules.restartNote')}</p>
    </>
  );
}
