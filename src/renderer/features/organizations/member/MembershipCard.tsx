/*
 * Shows when a member joined, when they were last active and which role they have. The role is a
 * picker when onRoleChange is given and otherwise text with its permissions on hover. The card
 * keeps no state of its own: the role is handed in, and a choice goes back through the callback.
 */
import { useTranslation } from 'react-i18next';
import type { SaasOrganizationMember } from '../../../../shared/saas-organization.ts';
import { Card } from '../../../components/Card.tsx';
import { FieldList } from '../../../components/field-list/FieldList.tsx';
import '../../../components/ui/Field.css';
import { useFormatters } from '../../../providers/LocaleProvider.tsx';
import { RolePermissionsHover } from '../RolePermissions.tsx';
import { OrganizationRolePicker } from '../RolePickers.tsx';
import { useRoleName } from '../roles.ts';

export interface MembershipCardProps {
  member: SaasOrganizationMember;
  /**
   * Separate from member because it may be an edited role that is not saved yet; MemberDetails
   * passes edited.role.
   */
  role: string;
  /** Left out for whoever may not change it. */
  onRoleChange?: ((role: string) => void) | undefined;
  /**
   * Drawn below the fields; left out or empty, it adds nothing. MemberDetails sets it for managers
   * who look at their own membership.
   */
  note?: string | undefined;
}

export function MembershipCard({ member, role, onRoleChange, note }: MembershipCardProps) {
  const { t } = useTranslation();
  const { formatDateTime } = useFormatters();
  const roleName = useRoleName();
  // A missing lastActive is replaced by the text for never instead of being formatted; when
  // present it is shown with the time, while joined is shown as a date alone.
  const { joined, lastActive } = member;
  return (
    <Card title={t('organizations.memberPage.membership')} description={t('organizations.memberPage.membershipLead')}>
      <FieldList
        endsCard
        fields={[
          {
            key: 'joined',
            label: t('organizations.memberPage.joined'),
            value: formatDateTime(joined, { dateStyle: 'medium' }),
          },
          {
            key: 'lastActive',
            label: t('organizations.memberPage.lastActive'),
            value: lastActive
              ? formatDateTime(lastActive, { dateStyle: 'medium', timeStyle: 'short' })
              : t('organizations.members.never'),
          },
          {
            key: 'role',
            label: t('organizations.memberPage.role'),
            content: onRoleChange ? (
              <OrganizationRolePicker value={role} onChange={onRoleChange} />
            ) : (
              <RolePermissionsHover memberRole={role}>{roleName(role)}</RolePermissionsHover>
            ),
          },
        ]}
      />
      {note && <p className="vr-field-note">{note}</p>}
    </Card>
  );
}
