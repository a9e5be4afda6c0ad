/*
 * Shows one checkbox for filling the profile with sample data, driven wholly by the `SampleChoice`
 * passed in. Without sample files it is disabled and explains why, and `isChosen` is then false as
 * well, so it can't stay ticked.
 */
import { useTranslation } from 'react-i18next';
import { Card } from '../../../components/Card.tsx';
import { CheckboxRow } from '../CheckboxRow.tsx';
import type { SampleChoice } from './use-sample-choice.ts';

export function SampleDataCard({ samples: { isAvailable, isChosen, choose } }: { samples: SampleChoice }) {
  const { t } = useTranslation();
  return (
    <Card title={t('profiles.form.sectionSampleData')}>
      <CheckboxRow
        label={t('profiles.form.populateLabel')}
        description={t(`profiles.form.${isAvailable ? 'populateAvailable' : 'populateUnavailable'}`)}
        checked={isChosen}
        disabled={!isAvailable}
        onChange={choose}
      />
    </Card>
  );
}
