/*
 * Renders the card for choosing a join strategy, bound straight to the profile form's
 * `joinStrategy` value.
 */
import type { UseFormReturn } from 'react-hook-form';
import { useTranslation } from 'react-i18next';
import { reviewJoinStrategySchema } from '../../../../shared/ipc-contracts/profiles.ts';
import { Card } from '../../../components/Card.tsx';
import { Field } from '../../../components/ui/Field.tsx';
import { Select } from '../../../components/ui/Select.tsx';
import '../../../components/ui/field-pair.css';
import type { ProfileFormValues } from './profile-form-values.ts';

/** What happens to links that are too weak to be sure of. */
export function ReviewCard({ form }: { form: UseFormReturn<ProfileFormValues> }) {
  const { t } = useTranslation();
  // The translation key is put together at run time: the label of a strategy 'x' is read from
  // 'profiles.form.review.strategies.x.label'. The options come from the shared schema, so a
  // strategy added there appears here by itself but needs both texts.
  const strategyText = (strategy: string, part: 'label' | 'help') =>
    t(`profiles.form.review.strategies.${strategy}.${part}`);
  // The hint watches the form's value, so the help text changes along with the selection.
  return (
    <Card title={t('profiles.form.sectionReview')}>
      <div className="vr-field-pair">
        <Field label={t('profiles.form.review.strategyLabel')} hint={strategyText(form.watch('joinStrategy'), 'help')}>
          <Select {...form.register('joinStrategy')}>
            {reviewJoinStrategySchema.options.map((strategy) => (
              <option key={strategy} value={strategy}>
                {strategyText(strategy, 'label')}
              </option>
            ))}
          </Select>
        </Field>
      </div>
    </Card>
  );
}
