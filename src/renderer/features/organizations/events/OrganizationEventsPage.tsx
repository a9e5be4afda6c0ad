/*
 * Loads the events of the active organization and decides between the table and a notice in its
 * place. The organization comes first: its id goes to the event and profile queries only if the
 * reader manages it. Members and profiles are then turned into sets of ids that tell the table
 * which references can still be links, and the loaded pages are flattened into rows.
 */
import { RefreshCw } from 'lucide-react';
import { useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import { useOrganizationEvents, useOrganizationInstances } from '../../../account/organization-queries.ts';
import { FailureLine } from '../../../components/FailureLine.tsx';
import { Menu } from '../../../components/menu/Menu.tsx';
import { PageLayout } from '../../../components/page/PageLayout.tsx';
import { RefreshedAge } from '../../../components/RefreshedAge.tsx';
import { RetryButton } from '../../../components/ui/RetryButton.tsx';
import { NoticeBox, type PageNoticeProps } from '../PageNotice.tsx';
import { isManager } from '../roles.ts';
import { usePageOrganization } from '../use-page-organization.tsx';
import { EventsTable } from './EventsTable.tsx';
import { buildEventRows } from './event-rows.ts';

/** What happened to the active organization. Only those who manage it may read that. */
export function OrganizationEventsPage() {
  const { t } = useTranslation();
  const { organization, notice, loading } = usePageOrganization(t('organizations.events.error'));
  // Null both while there is no organization and for someone who doesn't manage it; the two
  // queries below get this in place of an id.
  const managedId = organization && isManager(organization) ? organization.id : null;
  const log = useOrganizationEvents(managedId);
  const { data: instances } = useOrganizationInstances(managedId);
  const members = organization?.members;
  // Memoized because the table rebuilds its columns when this object changes. Lists not loaded yet
  // give empty sets, so names appear as plain text first and become links later.
  const stillThere = useMemo(
    () => ({ memberIds: new Set(members?.map(({ id }) => id)), profileIds: new Set(instances?.map(({ id }) => id)) }),
    [members, instances],
  );
  const rows = useMemo(() => {
    // A page can be null, and then adds no events.
    const events = log.data?.pages.flatMap((page) => page?.events ?? []);
    return buildEventRows(events ?? [], t);
  }, [log.data, t]);

  // Only a null first page counts as a refusal. Before the first answer the value is undefined,
  // which still passes, so the table can show that it is loading.
  const isAllowed = managedId !== null && log.data?.pages[0] !== null;
  const refresh = () => void log.refetch();
  // The order matters: while the organization loads, `managedId` is null, and without the first
  // check a manager would briefly read that they aren't allowed.
  const instead = (): PageNoticeProps | null => {
    if (loading) return null;
    if (notice) return notice;
    if (!isAllowed) return { text: t('organizations.events.notAllowed') };
    // A failure takes the table's place only if there are no rows; otherwise the events stay and
    // the failure is told below them.
    if (!log.isError || rows.length > 0) return null;
    return { text: t('organizations.events.error'), action: <RetryButton onClick={refresh} /> };
  };
  const shownInstead = instead();
  const refreshItem = {
    label: t('organizations.events.menu.refreshLabel'),
    hint: t('organizations.events.menu.refreshHint'),
    icon: RefreshCw,
    busy: log.isFetching,
    onSelect: refresh,
  };
  return (
    <PageLayout
      header={{
        overline: t('organizations.events.overline'),
        title: organization?.name ?? t('organizations.events.title'),
        description: t('organizations.events.lead'),
        action: isAllowed
          ? {
              kind: 'menu',
              label: t('organizations.events.menu.trigger'),
              info: <RefreshedAge at={log.dataUpdatedAt || null} />,
              menu: <Menu items={[refreshItem]} />,
            }
          : undefined,
      }}
    >
      {shownInstead ? (
        <NoticeBox {...shownInstead} />
      ) : (
        <>
          <EventsTable
            rows={rows}
            stillThere={stillThere}
            loading={log.isPending}
            refreshing={log.isRefetching}
            older={{
              hasMore: log.hasNextPage,
              // Asking for older events would end a refresh before the newest ones are here.
              loading: log.isFetching,
              // The promise is dropped on purpose, as a failure shows up in `log.isError`.
              onLoadMore: () => void log.fetchNextPage(),
            }}
          />
          {log.isError && <FailureLine>{t('organizations.events.error')}</FailureLine>}
        </>
      )}
    </PageLayout>
  );
}
