/*
 * Builds the main navigation and the chip of the active profile above it. `navFor` picks the
 * entries that the interface mode allows, `isLit` decides from the path and the active tab which
 * of them is highlighted, and `MainSidebar` turns them into links or into actions that open a
 * workspace tab. The chip reads the active connection separately and leads to the profiles page in
 * each of its forms.
 */
import { type LinkProps, useLocation } from '@tanstack/react-router';
import {
  Cloud,
  House,
  Layers,
  ListChecks,
  type LucideIcon,
  Search,
  ShieldQuestionMark,
  SquareTerminal,
  Upload,
  Users,
} from 'lucide-react';
import { useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import { externalLight } from '../../shared/external-state.ts';
import type { WorkspaceTab } from '../../shared/ipc-contracts/workspace.ts';
import { ScopeChip } from '../components/ScopeChip.tsx';
import { useActiveConnection } from '../connection/active-connection.ts';
import { useExternalConnection } from '../connection/ExternalConnectionProvider.tsx';
import { InstanceOrganizationLogo } from '../features/organizations/OrganizationLogo.tsx';
import {
  useExplorationWorkspace,
  type WorkspaceOperations,
} from '../features/workspace/ExplorationWorkspaceProvider.tsx';
import { useOpenAndShow } from '../features/workspace/use-open-and-show.ts';
import { useSimpleUi } from '../providers/simple-ui/SimpleUiProvider.tsx';
import type { SimpleUiDecision } from '../providers/simple-ui/simple-ui-decision.ts';
import { useReviewAvailable } from '../review/availability.ts';
import { Sidebar } from './sidebar/Sidebar.tsx';
import type { SidebarEntry } from './sidebar/sidebar-entry.ts';

/**
 * A new action needs an entry in `OPEN` and in `LIT_BY` as well; the record types enforce it.
 */
type TabAction = 'new-explore' | 'new-screening' | 'new-import' | 'new-data' | 'new-review';
/**
 * Either a route or an action; `'to' in entry` tells them apart.
 */
type NavEntry = { label: string; icon: LucideIcon } & ({ to: LinkProps['to'] & string } | { action: TabAction });

const NAV: readonly NavEntry[] = [
  { to: '/', label: 'home', icon: House },
  { to: '/profiles', label: 'profiles', icon: Users },
  { action: 'new-explore', label: 'search', icon: Search },
  { action: 'new-screening', label: 'screening', icon: ListChecks },
  { action: 'new-import', label: 'batch', icon: Upload },
  { action: 'new-data', label: 'datasets', icon: Layers },
  { action: 'new-review', label: 'review', icon: ShieldQuestionMark },
  { to: '/graphql-console', label: 'graphql', icon: SquareTerminal },
];

/** A reduced interface leaves entries out, so the others move up to the first keys. */
export function navFor({ simple, reviewer }: SimpleUiDecision): readonly NavEntry[] {
  if (!simple) return NAV;
  // The order of `NAV` is kept. A reviewer gets profiles, search and review; others get the first
  // two.
  return NAV.filter((entry) => {
    if ('to' in entry) return entry.to === '/profiles';
    return entry.action === 'new-explore' || (entry.action === 'new-review' && reviewer);
  });
}

/** All but the screening tab open as a preview. */
const OPEN: Record<TabAction, (workspace: WorkspaceOperations) => unknown> = {
  'new-explore': ({ openExploreTab }) => openExploreTab({ preview: true }),
  'new-screening': ({ openScreeningTab }) => openScreeningTab(),
  'new-import': ({ openBatchImportTab }) => openBatchImportTab(true),
  'new-data': ({ openDatasetsTab }) => openDatasetsTab(true),
  'new-review': ({ openReviewTab }) => openReviewTab(true),
};

/**
 * Tab kinds that light each entry. A `batch` tab lights the entry labelled `datasets`, not the one
 * labelled `batch`. `new-explore` is left out because it is also lit without a tab, which `isLit`
 * handles itself.
 */
const LIT_BY: Record<Exclude<TabAction, 'new-explore'>, readonly WorkspaceTab['kind'][]> = {
  'new-screening': ['screening', 'batch-search'],
  'new-import': ['batch-import'],
  'new-data': ['data', 'batch', 'external-datasets'],
  'new-review': ['review'],
};

export function isLit(entry: NavEntry, path: string, activeKind: WorkspaceTab['kind'] | undefined): boolean {
  if ('to' in entry) {
    if (entry.to === '/profiles' && path.startsWith('/instances/')) return true; // pages of cloud profiles
    // Home needs an exact match, since every path begins with a slash. For the others a prefix is
    // enough, so subpages light their entry too.
    return entry.to === '/' ? path === '/' : path.startsWith(entry.to);
  }
  // A tab can still be active while another page is shown, so tab entries are lit only under the
  // exploration path.
  if (!path.startsWith('/exploration')) return false;
  if (entry.action !== 'new-explore') return activeKind !== undefined && LIT_BY[entry.action].includes(activeKind);
  // With no tab open, the exploration page itself belongs to search.
  return activeKind === undefined || activeKind === 'entity' || activeKind === 'explore';
}

export function MainSidebar() {
  const { t } = useTranslation();
  const path = useLocation({ select: ({ pathname }) => pathname });
  const decision = useSimpleUi();
  const isReviewAvailable = useReviewAvailable();
  const { activeTab } = useExplorationWorkspace();
  const openAndShow = useOpenAndShow();

  const entries = useMemo(
    () =>
      navFor(decision).map((entry): SidebarEntry => {
        const shared = {
          icon: entry.icon,
          label: t(`nav.link.${entry.label}`),
          active: isLit(entry, path, activeTab?.kind),
        };
        // Routes use their path as id and actions a prefix, so `/profiles` and `action-new-data`
        // can't collide.
        if ('to' in entry) return { ...shared, id: entry.to, to: entry.to };
        const { action } = entry;
        // Only review can be disabled: it keeps its place and gives a hint while unavailable,
        // whereas `navFor` removes entries altogether.
        return {
          ...shared,
          id: `action-${action}`,
          disabled: action === 'new-review' && !isReviewAvailable,
          disabledHint: t('nav.disabled'),
          onSelect: () => openAndShow(OPEN[action]),
        };
      }),
    [decision, t, path, activeTab?.kind, isReviewAvailable, openAndShow],
  );
  return <Sidebar context={<ActiveProfileChip />} entries={entries} />;
}

function ActiveProfileChip() {
  const { t } = useTranslation();
  const connection = useActiveConnection();
  const external = useExternalConnection();
  const hint = t('nav.profileChip.chooseOrCreate');
  // Without a profile the chip has no name or status, but still leads to where one can be chosen.
  if (connection.kind === 'none') {
    return <ScopeChip to="/profiles" label={t('nav.profileChip.noProfile')} hint={hint} />;
  }
  const label = t('nav.profileChip.activeProfile');
  if (connection.kind === 'local') {
    const { profile, runtime } = connection;
    return (
      <ScopeChip
        to="/profiles"
        label={label}
        title={t('nav.profileChip.activeProfileTitle')}
        name={profile.name}
        hint={hint}
        detail={{ value: profile.useCaseId, status: runtime.status }}
      />
    );
  }
  // Instance and schema may be absent. The name then falls back to a general label, as it does for
  // an empty name, and the value to `custom`. The status comes from the external connection's
  // state, not from the active connection.
  const { instance, schema } = connection;
  return (
    <ScopeChip
      to="/profiles"
      label={label}
      title={t('external.chipTitle')}
      name={instance?.name || t('external.chipLabel')}
      logo={<InstanceOrganizationLogo organizationId={instance?.organizationId} />}
      hint={hint}
      nameIcon={{ icon: Cloud, label: t('profiles.page.badgeExternal') }}
      detail={{ value: schema?.search.id ?? 'custom', status: externalLight(external.state) }}
    />
  );
}
