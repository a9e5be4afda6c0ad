/*
 * Renders the page that lists local, unmanaged and external-instance profiles together and lets
 * them be activated or deleted. The store and the instance query decide between a loading state,
 * an empty state and the full list. The full list merges the three sources into rows, narrows them
 * to the chosen ones during a demo and hands them to the table, whose callbacks come back here to
 * start an activation or to open the delete dialog. When the instances can't be read, the failure
 * is shown above whatever other profiles there are.
 */
import { useNavigate } from '@tanstack/react-router';
import { type ReactNode, useMemo, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { isAdminAccount } from '../../../shared/saas-account.ts';
import { useAuth } from '../../account/AuthProvider.tsx';
import { FailureLine } from '../../components/FailureLine.tsx';
import type { ActionButton } from '../../components/page/header-action.ts';
import { PageLayout } from '../../components/page/PageLayout.tsx';
import { RetryButton } from '../../components/ui/RetryButton.tsx';
import { ViewState } from '../../components/ui/ViewState.tsx';
import { useExternalConnection } from '../../connection/ExternalConnectionProvider.tsx';
import { useRefreshAfterEvents } from '../../connection/refresh-after-events.ts';
import { useVandrel } from '../../connection/VandrelStoreProvider.tsx';
import { ipcErrorMessage } from '../../lib/ipc-error-message.ts';
import { showWhole } from '../../lib/scroll-view.ts';
import { track } from '../../lib/track.ts';
import { useSimpleUi } from '../../providers/simple-ui/SimpleUiProvider.tsx';
import { AboutProfiles } from './AboutProfiles.tsx';
import { DeleteProfileDialog, type DeleteTarget } from './DeleteProfileDialog.tsx';
import { ProfilesTable } from './ProfilesTable.tsx';
import { buildProfileRows, deleteTarget, ownId, type ProfileLists, type ProfileRow } from './profile-rows.ts';
import { PROFILE_STATS_KEY, useExternalInstances, useExternalMetrics, useLocalProfileNumbers } from './queries.ts';
import { type DemoMode, useDemoMode } from './use-demo-mode.ts';

export function ProfilesPage() {
  const { t } = useTranslation();
  const { profiles, unmanagedProfiles, attachedInstanceIds, ready } = useVandrel();
  const isAdmin = isAdminAccount(useAuth().account);
  const instances = useExternalInstances(isAdmin, attachedInstanceIds);

  // The three lists are counted together, so one local profile is enough to show the table while
  // the instances are still loading: with 1 + 0 + 0 the count is 1, and then just `ready` can hold
  // the page back.
  const count = profiles.length + unmanagedProfiles.length + instances.data.length;
  if (!ready || (count === 0 && instances.loading)) {
    return <ViewState kind="loading">{t('app.loadingProfile')}</ViewState>;
  }
  const failure = instances.failure && (
    <UnreadInstances error={instances.failure} isRetrying={instances.refreshing} onRetry={instances.retry} />
  );
  // With nothing to list, a failed read still goes on to AllProfiles. The empty state has no place
  // for the error, so the user would be told to create a first profile and would get no retry
  // button.
  if (count === 0 && !failure) return <EmptyState />;
  return (
    <AllProfiles
      failure={failure}
      profiles={profiles}
      unmanaged={unmanagedProfiles}
      instances={instances.data}
      refreshing={instances.loading || instances.refreshing}
      isAdmin={isAdmin}
    />
  );
}

interface UnreadInstancesProps {
  error: Error;
  isRetrying: boolean;
  onRetry: () => void;
}

function UnreadInstances({ error, isRetrying, onRetry }: UnreadInstancesProps) {
  const { t } = useTranslation();
  return (
    <ViewState
      kind="error"
      detail={ipcErrorMessage(error)}
      action={<RetryButton disabled={isRetrying} onClick={onRetry} />}
    >
      {t('profiles.page.cloudFailed')}
    </ViewState>
  );
}

function EmptyState() {
  const { t } = useTranslation();
  const navigate = useNavigate();
  const create = { label: t('profiles.empty.createFirst'), onClick: () => navigate({ to: '/profiles/new' }) };
  return (
    <PageLayout
      header={{
        overline: t('profiles.overline'),
        title: t('profiles.empty.title'),
        description: t('profiles.empty.description'),
        action: { kind: 'create', buttons: [create] },
      }}
    >
      {null}
    </PageLayout>
  );
}

interface AllProfilesProps extends ProfileLists {
  isAdmin: boolean;
  refreshing: boolean;
  /** In place of the cloud instances that couldn't be read. */
  failure: ReactNode;
}

/**
 * `lists` gathers the remaining props and is a new object on each render, so it must not serve as
 * a memo dependency itself.
 */
function AllProfiles({ isAdmin, refreshing, failure, ...lists }: AllProfilesProps) {
  const { t } = useTranslation();
  const { simple } = useSimpleUi();
  const navigate = useNavigate();
  const demo = useDemoMode(isAdmin, lists.profiles);
  // Called for everybody, because hooks can't be conditional; the header below gives the button to
  // admins alone.
  const demoButton = useDemoButton(demo);
  const rows = useProfileRows(lists);
  // While `inDemo` holds, rows outside the selection drop out. Otherwise the same array is passed
  // on, so the table gets a new one just when the rows themselves change.
  const shown = useMemo(
    () => (demo.inDemo ? rows.filter(({ id }) => demo.selection.has(id)) : rows),
    [rows, demo.inDemo, demo.selection],
  );
  const { activate, failure: notActivated } = useActivate();
  // Null while there is nothing to confirm. Detaching comes through here as well, since the table
  // sends both buttons to the same callback.
  const [deleting, setDeleting] = useState<DeleteTarget | null>(null);

  const create = { label: t('profiles.page.newProfile'), onClick: () => navigate({ to: '/profiles/new' }) };
  return (
    <PageLayout
      header={{
        overline: t('profiles.overline'),
        title: t(lists.instances.length > 0 ? 'profiles.page.titleWithExternal' : 'profiles.page.title'),
        description: t('profiles.page.lead'),
        action: simple ? undefined : { kind: 'create', buttons: isAdmin ? [create, demoButton] : [create] },
      }}
    >
      {failure}
      {notActivated !== null && (
        <FailureLine ref={showWhole}>{t('profiles.page.activateFailed', { detail: notActivated })}</FailureLine>
      )}
      <ProfilesTable
        rows={shown}
        loading={!demo.isKnown}
        refreshing={refreshing}
        selecting={demo.selecting}
        isSelected={(rowId) => demo.selection.has(rowId)}
        onToggleSelect={demo.toggle}
        onActivate={activate}
        onRequestDelete={(row) => setDeleting(deleteTarget(row))}
      />
      <AboutProfiles />
      <DeleteProfileDialog target={deleting} onClose={() => setDeleting(null)} />
    </PageLayout>
  );
}

/**
 * Collects what the rows depend on besides the lists: the active profile, the runtime state, the
 * external connection, the metrics and the local numbers. The lists are taken apart in the
 * signature so that the memo compares the three arrays and not the object around them.
 */
function useProfileRows({ profiles, instances, unmanaged }: ProfileLists): ProfileRow[] {
  const { activeProfileId, runtimeState } = useVandrel();
  const { state: external } = useExternalConnection();
  const metrics = useExternalMetrics(instances);
  const numbers = useLocalProfileNumbers(profiles);
  useRefreshAfterEvents(PROFILE_STATS_KEY);
  return useMemo(() => {
    // Numeric order puts "Profile 2" before "Profile 10", and base sensitivity treats "sales" and
    // "Sales" as equal. `compare` can be taken off the collator because its getter returns a bound
    // function.
    const { compare } = new Intl.Collator(undefined, { numeric: true, sensitivity: 'base' });
    const context = { activeProfileId, runtime: runtimeState, external, metrics, numbers };
    return buildProfileRows({ profiles, instances, unmanaged }, context, compare);
  }, [profiles, instances, unmanaged, activeProfileId, runtimeState, external, metrics, numbers]);
}

/** While a demo goes on nobody sees the way out, but it is where it was. */
function useDemoButton({ phase, advance }: DemoMode): ActionButton {
  const { t } = useTranslation();
  const exit = t('profiles.page.demoExit');
  // There is no default case, so with strict null checks a new phase that isn't handled here fails
  // to compile against the declared return type.
  switch (phase) {
    case 'off':
      return { label: t('profiles.page.demoMode'), onClick: advance };
    case 'selecting':
      return { label: t('profiles.page.demoActivate'), onClick: advance };
    case 'active':
      return { label: exit, title: exit, invisible: true, onClick: advance };
  }
}

/** How it goes, the row's light tells; `failure` is why it didn't even begin. */
function useActivate(): { activate: (row: ProfileRow) => void; failure: string | null } {
  const { activateProfile } = useVandrel();
  const { connect } = useExternalConnection();
  const [failure, setFailure] = useState<string | null>(null);
  const activate = (row: ProfileRow) => {
    // Sent before the attempt begins, so attempts that fail afterwards are counted, too.
    track('Profile Activated', { kind: row.tags.join('+'), useCase: row.schema });
    // Any kind but 'local' goes to the external connection. Both functions take the id from
    // `ownId`, since `row.id` is the key of the row in the table.
    const start = row.kind === 'local' ? activateProfile : connect;
    // Takes away the message of an earlier attempt before the new one starts. Nothing waits for
    // the promise: a rejection sets the message later, and success leaves it at null.
    setFailure(null);
    start(ownId(row)).catch((error) => setFailure(ipcErrorMessage(error)));
  };
  return { activate, failure };
}
