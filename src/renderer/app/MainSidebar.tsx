import { type LinkProps, useLocation, useNavigate } from '@tanstack/react-router';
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
import type { WorkspaceTab } from '../../shared/ipc-contracts/workspace.ts';
import { ScopeChip } from '../components/ScopeChip.tsx';
import { Sidebar } from '../components/sidebar/Sidebar.tsx';
import type { SidebarEntry } from '../components/sidebar/sidebar-entry.ts';
import { useExplorationWorkspace } from '../features/exploration/workspace/ExplorationWorkspaceProvider.tsx';
import { useReviewAvailable } from '../features/review/review-availability.ts';
import { useActiveConnection } from '../lib/active-connection.ts';
import { useSimpleUi } from './simple-ui/SimpleUiProvider.tsx';
import type { SimpleUiDecision } from './simple-ui/simple-ui-decision.ts';

type TabAction = 'new-explore' | 'new-screening' | 'new-import' | 'new-data' | 'new-review';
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
  return NAV.filter((entry) => {
    if ('to' in entry) return entry.to === '/profiles';
    return entry.action === 'new-explore' || (entry.action === 'new-review' && reviewer);
  });
}

const LIT_BY: Record<Exclude<TabAction, 'new-explore'>, readonly WorkspaceTab['kind'][]> = {
  'new-screening': ['screening', 'batch-search'],
  'new-import': ['batch-import'],
  'new-data': ['data', 'batch', 'external-datasets'],
  'new-review': ['review'],
};

export function isLit(entry: NavEntry, path: string, activeKind: WorkspaceTab['kind'] | undefined): boolean {
  if ('to' in entry) return entry.to === '/' ? path === '/' : path.startsWith(entry.to);
  if (!path.startsWith('/exploration')) return false;
  if (entry.action !== 'new-explore') return activeKind !== undefined && LIT_BY[entry.action].includes(activeKind);
  return activeKind === undefined || activeKind === 'entity' || activeKind === 'explore';
}

export function MainSidebar() {
  const { t } = useTranslation();
  const path = useLocation({ select: ({ pathname }) => pathname });
  const decision = useSimpleUi();
  const isReviewAvailable = useReviewAvailable();
  const { activeTab } = useExplorationWorkspace();
  const runAction = useTabAction();

  const entries = useMemo(
    () =>
      navFor(decision).map((entry): SidebarEntry => {
        const shared = {
          icon: entry.icon,
          label: t(`nav.link.${entry.label}`),
          active: isLit(entry, path, activeTab?.kind),
        };
        if ('to' in entry) return { ...shared, id: entry.to, to: entry.to };
        const { action } = entry;
        return {
          ...shared,
          id: `action-${action}`,
          disabled: action === 'new-review' && !isReviewAvailable,
          disabledHint: t('nav.disabled'),
          onSelect: () => runAction(action),
        };
      }),
    [decision, t, path, activeTab?.kind, isReviewAvailable, runAction],
  );
  return <Sidebar context={<ActiveProfileChip />} entries={entries} />;
}

/** Opens the tab in the workspace and shows it; all but the screening tab as a preview. */
function useTabAction(): (action: TabAction) => void {
  const navigate = useNavigate();
  const workspace = useExplorationWorkspace();
  const isExternal = useActiveConnection().kind === 'external';
  const { openExploreTab, openScreeningTab, openBatchImportTab, openExternalDatasetsTab, openDataTab, openReviewTab } =
    workspace;
  return useMemo(() => {
    const open: Record<TabAction, () => unknown> = {
      'new-explore': () => openExploreTab({ preview: true }),
      'new-screening': openScreeningTab,
      'new-import': () => openBatchImportTab(true),
      'new-data': () => (isExternal ? openExternalDatasetsTab(true) : openDataTab(true)),
      'new-review': () => openReviewTab(true),
    };
    return (action) => {
      open[action]();
      void navigate({ to: '/exploration', search: {} });
    };
  }, [
    navigate,
    isExternal,
    openExploreTab,
    openScreeningTab,
    openBatchImportTab,
    openExternalDatasetsTab,
    openDataTab,
    openReviewTab,
  ]);
}

function ActiveProfileChip() {
  const { t } = useTranslation();
  const connection = useActiveConnection();
  const hint = t('nav.profileChip.chooseOrCreate');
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
  const { instance, schema, status } = connection;
  return (
    <ScopeChip
      to="/profiles"
      label={label}
      title={t('external.chipTitle')}
      name={instance?.name || t('external.chipLabel')}
      hint={hint}
      nameIcon={{ icon: Cloud, label: t('profiles.page.badgeExternal') }}
      detail={{ value: schema?.search.id ?? 'custom', status }}
    />
  );
}
