/*
 * Brings organizations, members and searched accounts into one shape that the picker can list, and
 * holds the rules on who may be chosen. buildTransferTargets makes the lists offered from the
 * start, and foundTargets adds accounts that aren't among them. canTransferToUser then decides
 * which of those can be picked, while matchesTarget narrows the lists by the typed text. The
 * functions change none of their inputs.
 */
import type { SaasOrganization, SaasOrganizationMember, SaasUser } from '../../../../shared/saas-organization.ts';
import { roleAtLeast } from '../../../account/organization-roles.ts';
import { RECORD_COLLATOR } from '../../../components/rich-table/use-shown-rows.ts';

/** Who a profile can belong to next. */
export interface TransferTarget {
  id: string;
  kind: 'organization' | 'user';
  label: string;
  hint: string | null;
  domains: readonly string[];
}

export interface TransferSource {
  /** Null for a profile that belongs to a user. */
  ownerOrganizationId: string | null;
  organizations: readonly SaasOrganization[];
  /** Of the organization that has the profile. */
  members: readonly SaasOrganizationMember[];
  isPlatformAdmin: boolean;
}

function mayBringIn({ viewerRole }: SaasOrganization): boolean {
  // A null role means no standing in the organization and has to be ruled out before the ranks are
  // compared.
  return viewerRole !== null && roleAtLeast(viewerRole, 'ANALYST');
}

export function userTarget({ id, name, email }: Pick<SaasOrganizationMember, 'id' | 'name' | 'email'>): TransferTarget {
  // Empty strings fall through like null, so the label ends at the id if need be. The address is a
  // hint only beside a name; otherwise it is the label already and would show twice.
  return { id, kind: 'user', label: name || email || id, hint: (name && email) || null, domains: [] };
}

function organizationTarget({ id, name, domains }: SaasOrganization): TransferTarget {
  // Two domains give "winter.example · mail.example". Without domains the joined text is empty and
  // becomes null.
  return { id, kind: 'organization', label: name, hint: domains.join(' · ') || null, domains };
}

const byLabel = (a: TransferTarget, b: TransferTarget) => RECORD_COLLATOR.compare(a.label, b.label);

export function buildTransferTargets(source: TransferSource) {
  // With a null owner no organization is left out as the present one, and members are ignored even
  // if some are passed. Sorting works on the new arrays from filter and map, so the read-only
  // lists keep their order.
  const { ownerOrganizationId, organizations, members, isPlatformAdmin } = source;
  return {
    organizations: organizations
      .filter((one) => one.id !== ownerOrganizationId && (isPlatformAdmin || mayBringIn(one)))
      .map(organizationTarget)
      .sort(byLabel),
    members: ownerOrganizationId === null ? [] : members.map(userTarget).sort(byLabel),
  };
}

export function canTransferToUser(userId: string, { members, isPlatformAdmin }: TransferSource): boolean {
  return isPlatformAdmin || members.some(({ id }) => id === userId);
}

/** The accounts of an address that was searched for, without those that are offered anyway. */
export function foundTargets(users: readonly SaasUser[], listed: readonly TransferTarget[]): TransferTarget[] {
  return users.filter((user) => !listed.some(({ id }) => id === user.id)).map(userTarget);
}

export function matchesTarget({ label, hint, domains }: TransferTarget, text: string): boolean {
  // " WINT" becomes "wint" and finds "winter". A blank text becomes empty, which each string
  // contains, so it matches every target.
  const wanted = text.trim().toLowerCase();
  return [label, hint ?? '', ...domains].some((part) => part.toLowerCase().includes(wanted));
}
