/*
 * Lets a reader choose the account and the region of a deployment, or just shows them where no
 * `onChange` is given. Both pickers hand up a whole location, never a lone field, because changing
 * the account can change the region too. The region picker also copes with a region that the
 * chosen account doesn't have, which is what an account change can leave behind.
 */
import { useTranslation } from 'react-i18next';
import type { InstanceSettings } from '../../../../shared/saas-instance-settings.ts';
import { OptionPicker } from '../../../components/OptionPicker.tsx';
import '../../../components/ui/Field.css';
import { inAccount, isOffered, type LocationChoice, regionsOf } from './location.ts';

export interface LocationPickerProps {
  settings: InstanceSettings;
  location: LocationChoice;
  /** Without it the location is only there to be read. */
  onChange?: ((location: LocationChoice) => void) | undefined;
}

export function AccountPicker({ settings, location, onChange }: LocationPickerProps) {
  const { t } = useTranslation();
  const options = settings.awsAccountOptions ?? [];
  // With fewer than two accounts there is nothing to choose, so the stored one is shown as text
  // even where editing is possible.
  if (!onChange || options.length < 2) return <span className="vr-mono">{location.awsAccount || '—'}</span>;
  return (
    <OptionPicker
      variant="inline"
      edge="left"
      size="sm"
      aria-label={t('organizations.deployment.account')}
      items={options.map(({ account, regions }) => ({
        id: account,
        label: account,
        hint: t('organizations.deployment.regionCount', { count: regions.length }),
      }))}
      value={location.awsAccount}
      onChange={(account) => onChange(inAccount(settings, account, location))}
    />
  );
}

export function RegionPicker({ settings, location, onChange }: LocationPickerProps) {
  const { t } = useTranslation();
  if (!onChange) return <span className="vr-mono">{location.awsRegion || '—'}</span>;
  // False also for an empty region, which `inAccount` leaves when the new account lacks the old
  // region and has several others, or none.
  const isChosen = isOffered(settings, location);
  // The hint marks the region that is stored, not the one being chosen, so it stays put while the
  // choice moves.
  const regions = regionsOf(settings, location.awsAccount).map((region) => ({
    id: region,
    label: region,
    hint: region === settings.awsRegion ? t('organizations.deployment.current') : '',
  }));
  // Gives the picker an item that matches its value '' while no offered region is chosen. It is
  // disabled, so it can't be picked, and it leaves the list once the region is valid.
  const choose = { id: '', label: t('organizations.deployment.chooseRegion'), hint: '', disabled: true };
  return (
    <>
      <OptionPicker
        variant="inline"
        edge="left"
        size="sm"
        aria-label={t('organizations.deployment.region')}
        items={isChosen ? regions : [choose, ...regions]}
        value={isChosen ? location.awsRegion : ''}
        onChange={(awsRegion) => onChange({ ...location, awsRegion })}
      />
      {!isChosen && (
        <p className="vr-field-note" data-error>
          {t('organizations.deployment.regionMissing')}
        </p>
      )}
    </>
  );
}
