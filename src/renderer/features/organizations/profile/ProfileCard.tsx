/*
 * Shows the main facts of a profile as a list of fields in a card, with its name and protection
 * open to change where handlers are given. The card stores no edits: the current values come in as
 * props and each change goes out through the handlers. Technical fields are left out in the simple
 * interface. Attaching the profile is handled by useAttachment, which supplies both the card's
 * action and the outcome shown below the fields.
 */
import type { CSSProperties } from 'react';
import { useTranslation } from 'react-i18next';
import { instanceTags } from '../../../../shared/profile-tags.ts';
import { instanceTone } from '../../../../shared/saas-account.ts';
import type { SaasOrganizationInstance } from '../../../../shared/saas-organization.ts';
import { Card } from '../../../components/Card.tsx';
import { FieldList } from '../../../components/field-list/FieldList.tsx';
import { OptionPicker } from '../../../components/OptionPicker.tsx';
import { LIGHT_TONE, TONE_COLOR } from '../../../components/rich-table/row-tone.ts';
import '../../../components/status.css';
import { AttachProblem } from '../../../components/attach-instance.tsx';
import { useInstanceBadges } from '../../../components/instance-badges.ts';
import { schemaLabel } from '../../../components/SchemaName.tsx';
import { Badge } from '../../../components/ui/Badge.tsx';
import { useFormatters } from '../../../providers/LocaleProvider.tsx';
import { useSimpleUi } from '../../../providers/simple-ui/SimpleUiProvider.tsx';
import { CopyButton } from './CopyButton.tsx';
import { EditableName } from './EditableName.tsx';
import './ProfileCard.css';
import { useAttachment } from './use-attachment.ts';

/**
 * The same for each profile on this card, so it is worked out once and keeps its identity between
 * renders.
 */
const TAGS = instanceTags('managed');

export interface ProfileCardProps {
  instance: SaasOrganizationInstance;
  /**
   * The name as edited so far. It is used only together with onNameChange; without that the stored
   * instance.name is shown.
   */
  name: string;
  /** Left out for whoever may not change it, as the next one. */
  onNameChange?: ((name: string) => void) | undefined;
  /**
   * The choice as it stands in the form, which may differ from what is stored on the instance.
   */
  isProtected: boolean;
  /**
   * Leaving it out disables the picker, which still shows the current choice.
   */
  onProtectionChange?: ((isProtected: boolean) => void) | undefined;
}

export function ProfileCard({ instance, name, onNameChange, isProtected, onProtectionChange }: ProfileCardProps) {
  const { t } = useTranslation();
  const { formatDateTime } = useFormatters();
  const { simple } = useSimpleUi();
  const badges = useInstanceBadges(TAGS);
  // Its action sits in the card's header, and its outcome goes to AttachProblem at the bottom.
  const attachment = useAttachment(instance.id);
  const { id, state, apiUrl, createdAt } = instance;
  // Added to the list only outside the simple interface. A profile without an endpoint gets a dash
  // and no copy button, as there would be nothing to copy.
  const forExperts = [
    {
      key: 'endpoint',
      label: t('organizations.profiles.colEndpoint'),
      content: apiUrl ? <CopiedValue value={apiUrl} /> : '—',
    },
    { key: 'id', label: t('organizations.profilePage.id'), content: <CopiedValue value={id} /> },
  ];
  // The name field also gives EditableName the stored name, to return to when the field is
  // emptied. The dot's colour is found in steps, from the instance's tone through LIGHT_TONE to
  // TONE_COLOR, and handed to the stylesheet as --vr-tone; the cast is needed because
  // CSSProperties doesn't know custom properties. An empty state or creation date shows as a dash.
  return (
    <Card
      title={t('organizations.profilePage.profile')}
      description={t('organizations.profilePage.profileLead')}
      action={attachment.action}
    >
      <FieldList
        endsCard
        fields={[
          {
            key: 'name',
            label: t('organizations.profilePage.name'),
            content: (
              <div className="vr-profile-value">
                {onNameChange ? (
                  <EditableName value={name} storedName={instance.name} onChange={onNameChange} />
                ) : (
                  <b>{instance.name}</b>
                )}
                {badges.map(({ label }) => (
                  <Badge key={label} variant="outline">
                    {label}
                  </Badge>
                ))}
              </div>
            ),
          },
          {
            key: 'state',
            label: t('organizations.profilePage.state'),
            content: (
              <div className="vr-profile-value">
                <i
                  className="vr-dot"
                  style={{ '--vr-tone': TONE_COLOR[LIGHT_TONE[instanceTone(instance)]] } as CSSProperties}
                />
                <span className="vr-mono">{state || '—'}</span>
              </div>
            ),
          },
          { key: 'schema', label: t('organizations.profiles.colSchema'), value: schemaLabel('custom', t) },
          {
            key: 'created',
            label: t('organizations.profilePage.created'),
            value: createdAt ? formatDateTime(createdAt, { dateStyle: 'medium', timeStyle: 'short' }) : '—',
          },
          ...(simple ? [] : forExperts),
          {
            key: 'protected',
            label: t('organizations.profilePage.protected'),
            content: <ProtectionPicker isProtected={isProtected} onChange={onProtectionChange} />,
          },
        ]}
      />
      <AttachProblem outcome={attachment.outcome} />
    </Card>
  );
}

/**
 * The text may be cut off on screen, so the title holds all of it, and the button copies the full
 * value.
 */
function CopiedValue({ value }: { value: string }) {
  return (
    <div className="vr-profile-value">
      <span className="vr-mono vr-cut" title={value}>
        {value}
      </span>
      <CopyButton value={value} />
    </div>
  );
}

interface ProtectionPickerProps {
  isProtected: boolean;
  onChange?: ((isProtected: boolean) => void) | undefined;
}

/**
 * Translates between the boolean of the form and the picker's two ids: true selects 'protected',
 * and picking 'unprotected' reports false.
 */
function ProtectionPicker({ isProtected, onChange }: ProtectionPickerProps) {
  const { t } = useTranslation();
  return (
    <OptionPicker
      variant="inline"
      edge="left"
      size="sm"
      aria-label={t('organizations.profilePage.protected')}
      disabled={!onChange}
      items={[
        {
          id: 'protected',
          label: t('organizations.profilePage.protectedOn'),
          hint: t('organizations.profilePage.protectedHint'),
        },
        {
          id: 'unprotected',
          label: t('organizations.profilePage.protectedOff'),
          hint: t('organizations.profilePage.unprotectedHint'),
        },
      ]}
      value={isProtected ? 'protected' : 'unprotected'}
      onChange={(id) => onChange?.(id === 'protected')}
    />
  );
}
