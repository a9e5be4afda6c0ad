import type { SaasOrganization } from '../../../../shared/saas-organization.ts';
import { domainChanges, normalizeDomain } from '../domains.ts';

/** An organization as its form holds it. */
export interface OrganizationDraft {
  /** What the service was last known to have: only what differs from it was edited here. */
  stored: Pick<SaasOrganization, 'name' | 'domains'>;
  name: string;
  domains: readonly DomainField[];
}

export interface DomainField {
  id: string;
  text: string;
}

export const domainField = (text = ''): DomainField => ({ id: crypto.randomUUID(), text });

const NEW_ORGANIZATION = { name: '', domains: [] };

export function organizationDraft(organization: OrganizationDraft['stored'] | undefined): OrganizationDraft {
  if (!organization) return { stored: NEW_ORGANIZATION, name: '', domains: [domainField()] };
  const { name, domains } = organization;
  return { stored: { name, domains }, name, domains: domains.map(domainField) };
}

const isSameList = (a: readonly string[], b: readonly string[]) =>
  a.length === b.length && a.every((text, at) => text === b[at]);

export const domainTexts = ({ domains }: OrganizationDraft) => domains.map(({ text }) => text);

export function isEdited(draft: OrganizationDraft): boolean {
  return draft.name !== draft.stored.name || !isSameList(domainTexts(draft), draft.stored.domains);
}

/**
 * Takes over what the service has now and keeps what was edited here, so that a save neither loses an edit nor turns back
 * what somebody else has changed meanwhile.
 */
export function followStored(
  draft: OrganizationDraft,
  { name, domains }: OrganizationDraft['stored'],
): OrganizationDraft {
  const { stored } = draft;
  if (stored.name === name && isSameList(stored.domains, domains)) return draft;
  const edits = domainChanges(stored.domains, domainTexts(draft));
  const kept = domains.filter((domain) => !edits.remove.includes(domain));
  const unsaved = draft.domains.filter(({ text }) => {
    const domain = normalizeDomain(text);
    return domain === '' || (edits.add.includes(domain) && !kept.includes(domain));
  });
  const fieldOf = (domain: string) => draft.domains.find(({ text }) => text === domain) ?? domainField(domain);
  return {
    stored: { name, domains },
    name: draft.name === stored.name ? name : draft.name,
    domains: [...kept.map(fieldOf), ...unsaved],
  };
}
