import { useEffect, useRef } from 'react';
import { useActiveOrganizationId, useOrganizations } from '../../account/organization-queries.ts';
import { useAccountKey } from '../../account/saas-cache.ts';
import { RECORD_COLLATOR } from '../../components/rich-table/use-shown-rows.ts';
import { useActivateOrganization } from './mutations.ts';

/** The first by name when the active one isn't among them; null when nothing has to change. */
export function organizationToActivate(
  organizations: readonly { id: string; name: string }[],
  activeId: string | null,
): string | null {
  if (organizations.some(({ id }) => id === activeId)) return null;
  const [first] = organizations.toSorted((a, b) => RECORD_COLLATOR.compare(a.name, b.name));
  return first?.id ?? null;
}

/** Sees to it that an organization is active, as long as there is any: once for each account that is signed in. */
export function useAutoActivateOrganization(): void {
  const { data: activeId } = useActiveOrganizationId();
  const { data: organizations } = useOrganizations();
  const { mutate: activate } = useActivateOrganization();
  const accountKey = useAccountKey();
  const doneFor = useRef<string | null>(null);

  const candidate = organizations && activeId !== undefined ? organizationToActivate(organizations, activeId) : null;
  useEffect(() => {
    if (candidate === null || doneFor.current === accountKey) return;
    doneFor.current = accountKey;
    activate(candidate);
  }, [candidate, accountKey, activate]);
}
