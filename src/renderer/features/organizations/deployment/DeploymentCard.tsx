/*
 * Shows the account, the region and the feature flags of a profile as one list of fields, with
 * notes above it. The card keeps no edits itself: flag edits and location come in as props, and
 * each change goes back to the parent as a new value. Whether something can be changed is decided
 * here and passed down by giving or withholding a handler.
 */
import { useTranslation } from 'react-i18next';
import type { InstanceSettings } from '../../../../shared/saas-instance-settings.ts';
import type { SaasOrganizationInstance } from '../../../../shared/saas-organization.ts';
import { Card } from '../../../components/Card.tsx';
import { FieldList } from '../../../components/field-list/FieldList.tsx';
import '../../../components/status.css';
import './DeploymentCard.css';
import { FlagRow } from './FlagRow.tsx';
import { differsFromDefault, editFlag, type FlagEdits, pinnedFlags, shownValue } from './flag-edits.ts';
import { AccountPicker, RegionPicker } from './LocationPickers.tsx';
import { canMove, type LocationChoice } from './location.ts';

export interface DeploymentCardProps {
  instance: SaasOrganizationInstance;
  settings: InstanceSettings;
  /**
   * Looked up by the flag's key; a flag without an entry has no edit.
   */
  flagEdits: FlagEdits;
  /**
   * Receives the edits of all flags, not just the one that was changed.
   */
  onFlagEditsChange: (edits: FlagEdits) => void;
  location: LocationChoice;
  onLocationChange: (location: LocationChoice) => void;
  /** While a save runs, and for whoever could not save what they change. */
  isReadOnly: boolean;
}

/** Where a profile is deployed to, and with which options. */
export function DeploymentCard(props: DeploymentCardProps) {
  const { instance, settings, flagEdits, onFlagEditsChange, location, onLocationChange, isReadOnly } = props;
  const { t } = useTranslation();
  const { featureFlags, awsAccountOptions } = settings;
  const isMovable = canMove(instance, settings);
  // Explains a location that can't be moved, but only where there are accounts to choose from.
  // Protected instances have a note of their own, so the two never appear together, and in
  // read-only state this one is left out.
  const isFixed = Boolean(awsAccountOptions?.length) && !instance.protected && !isMovable && !isReadOnly;
  // Takes the unsaved edits into account as well as the loaded flags.
  const pinned = pinnedFlags(featureFlags, flagEdits);
  // Both pickers share these props and so work on the same location. Without onChange they have
  // nothing to report a choice to, be it because the instance can't move or because the card is
  // read-only.
  const picker = { settings, location, onChange: isMovable && !isReadOnly ? onLocationChange : undefined };
  return (
    <Card title={t('organizations.deployment.title')} description={t('organizations.deployment.lead')}>
      <div className="vr-deployment-notes">
        {pinned.length > 0 && (
          <p role="status" className="vr-deployment-pinned">
            {t('organizations.deployment.pinned', { names: pinned.map(({ label }) => label).join(', ') })}
          </p>
        )}
        {instance.protected && <p className="vr-tone-muted">{t('organizations.deployment.protectedNote')}</p>}
        {isFixed && <p className="vr-tone-muted">{t('organizations.deployment.locationFixed')}</p>}
      </div>
      <FieldList
        endsCard
        fields={[
          {
            key: 'awsAccount',
            label: t('organizations.deployment.account'),
            content: <AccountPicker {...picker} />,
          },
          {
            key: 'awsRegion',
            label: t('organizations.deployment.region'),
            content: <RegionPicker {...picker} />,
          },
          ...featureFlags.map((flag) => {
            const edit = flagEdits.get(flag.key);
            // The prefix keeps a flag's key from clashing with 'awsAccount' or 'awsRegion'. The
            // highlight goes by the value shown, edit included, so it changes before anything is
            // saved. A flag that isn't editable gets no onEdit, even while others do.
            return {
              key: `flag:${flag.key}`,
              label: flag.label,
              highlighted: differsFromDefault(flag, shownValue(flag, edit)),
              content: (
                <FlagRow
                  flag={flag}
                  edit={edit}
                  onEdit={
                    flag.editable && !isReadOnly
                      ? (changed) => onFlagEditsChange(editFlag(flagEdits, flag, changed))
                      : undefined
                  }
                />
              ),
            };
          }),
        ]}
      />
    </Card>
  );
}
