/*
 * Turns the organization pages into entries for the shared Sidebar and puts a chip above them that
 * names the active organization. The path decides which entry is lit, the active organization
 * decides which ones are enabled, and the viewer's role decides whether the events entry is there
 * at all. The sidebar and its chip each read the active organization through the same hook, so
 * nothing about it is passed between them.
 */
import { useLocation, useRouter } from '@tanstack/react-router';
import { Building2, Cloud, type LucideIcon, ScrollText, Settings, Users } from 'lucide-react';
import { useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import { useAuth } from '../account/AuthProvider.tsx';
import { useActiveOrganization } from '../account/organization-queries.ts';
import { ScopeChip } from '../components/ScopeChip.tsx';
import { useAutoActivateOrganization } from '../features/organizations/active-organization.ts';
import { domainList, useDomainSummary } from '../features/organizations/domains.ts';
import { OrganizationLogo } from '../features/organizations/OrganizationLogo.tsx';
import {
  isWithin,
  NEW_ORGANIZATION_PATH,
  ORGANIZATION_EVENTS_PATH,
  ORGANIZATION_MEMBERS_PATH,
  ORGANIZATION_PROFILES_PATH,
  ORGANIZATION_SETTINGS_PATH,
  ORGANIZATIONS_PATH,
} from '../features/organizations/paths.ts';
import { isManager } from '../features/organizations/roles.ts';
import { lastAmbletLocation } from './AmbletLocationTracker.tsx';
import { Sidebar } from './sidebar/Sidebar.tsx';
import type { SidebarEntry } from './sidebar/sidebar-entry.ts';

/**
 * The order here is the order on screen and that of the number keys, which Sidebar hands out by
 * position. The entry for managers stands last, so leaving it out shifts no other key.
 */
const NAV = [
  { to: ORGANIZATIONS_PATH, label: 'list', icon: Building2 },
  { to: ORGANIZATION_MEMBERS_PATH, label: 'members', icon: Users },
  { to: ORGANIZATION_PROFILES_PATH, label: 'profiles', icon: Cloud },
  { to: ORGANIZATION_SETTINGS_PATH, label: 'settings', icon: Settings },
  { to: ORGANIZATION_EVENTS_PATH, label: 'events', icon: ScrollText, managersOnly: true },
] as const satisfies readonly { to: string; label: string; icon: LucideIcon; managersOnly?: true }[];

/** The list is lit only by its own pages: every other one is below its path too. */
function isLit(to: string, path: string): boolean {
  // The form for a new organization has no entry of its own, so it lights the list; the comparison
  // is exact, so a deeper path doesn't.
  if (to === ORGANIZATIONS_PATH) return path === to || path === NEW_ORGANIZATION_PATH;
  return isWithin(to, path);
}

/** Stands in place of the main sidebar while organizations are managed. */
export function OrganizationSidebar() {
  const { t } = useTranslation();
  const { history } = useRouter();
  // Selecting the pathname keeps a mere change of the search or the hash from rendering the
  // sidebar again.
  const path = useLocation({ select: ({ pathname }) => pathname });
  const { organization } = useActiveOrganization();
  useAutoActivateOrganization();

  const hasActive = organization !== null;
  const manages = isManager(organization);
  // Only one element of NAV has the `managersOnly` key, hence the `in` test. Without an active
  // organization everything but the list is disabled: someone who doesn't manage then sees four
  // entries, one of them enabled.
  const entries = useMemo(
    () =>
      NAV.filter((entry) => manages || !('managersOnly' in entry)).map(
        ({ to, label, icon }): SidebarEntry => ({
          id: to,
          to,
          icon,
          label: t(`nav.organizations.${label}`),
          active: isLit(to, path),
          disabled: !hasActive && to !== ORGANIZATIONS_PATH,
          disabledHint: t('nav.organizations.needsActive'),
        }),
      ),
    [t, path, hasActive, manages],
  );
  // The way back pushes a new history entry, so the back button still leads to the organization
  // page that was left.
  return (
    <Sidebar
      backToMain={() => history.push(lastAmbletLocation())}
      context={<ActiveOrganizationChip />}
      entries={entries}
    />
  );
}

function ActiveOrganizationChip() {
  const { t } = useTranslation();
  const isSignedIn = useAuth().account !== null;
  const { organization } = useActiveOrganization();
  const domainSummary = useDomainSummary();
  const hint = t(isSignedIn ? 'nav.organizations.chipChoose' : 'nav.organizations.chipSignIn');
  // Without an organization the chip still links to the list, with the same hint as otherwise.
  if (!organization) return <ScopeChip to={ORGANIZATIONS_PATH} label={t('nav.organizations.chipNone')} hint={hint} />;

  const { name, domains, viewerRoleSource } = organization;
  // A role that comes from the platform changes only the label, from active to viewing.
  const isOnlyViewed = viewerRoleSource === 'PLATFORM';
  return (
    <ScopeChip
      to={ORGANIZATIONS_PATH}
      label={t(isOnlyViewed ? 'nav.organizations.chipViewing' : 'nav.organizations.chipActive')}
      name={name}
      hint={hint}
      logo={<OrganizationLogo domains={domains} />}
      detail={domains.length > 0 ? { value: domainSummary(domains), title: domainList(domains) } : undefined}
    />
  );
}
