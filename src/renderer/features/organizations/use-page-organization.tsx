/*
 * Gives a page either the active organization or a notice to show instead. The cases are tried in
 * a fixed order: organization at hand, signed out, still loading, failed, and finally none chosen.
 * Each later case relies on the earlier ones having been ruled out.
 */
import { useTranslation } from 'react-i18next';
import type { SaasOrganizationWithPeople } from '../../../shared/saas-organization.ts';
import { useAuth } from '../../account/AuthProvider.tsx';
import { useActiveOrganization } from '../../account/organization-queries.ts';
import { RetryButton } from '../../components/ui/RetryButton.tsx';
import { LinkButton } from './LinkButton.tsx';
import type { PageNoticeProps } from './PageNotice.tsx';
import { ORGANIZATIONS_PATH } from './paths.ts';

/**
 * Exactly one of organization and notice is set, so a check of either tells TypeScript the other.
 */
type PageOrganization =
  | { organization: SaasOrganizationWithPeople; notice: null; loading: false; refreshing: boolean }
  | { organization: null; notice: PageNoticeProps; loading: boolean; refreshing: false };

/** The active organization for a page about it, or what the page says in place of its content. */
export function usePageOrganization(unreadText?: string): PageOrganization {
  const { t } = useTranslation();
  const { account, resolved } = useAuth();
  const { organization, loading, query } = useActiveOrganization();
  // Comes first so that an organization already read stays on the page while it is fetched again.
  if (account && organization) {
    return { organization, notice: null, loading: false, refreshing: query.isFetching };
  }
  const without = (notice: PageNoticeProps, isLoading = false) =>
    ({ organization: null, notice, loading: isLoading, refreshing: false }) as const;

  // Only a resolved session can tell that nobody is signed in; until then the next case shows
  // loading.
  if (resolved && !account) return without({ text: t('organizations.page.signedOut') });
  if (!resolved || loading) return without({ text: t('organizations.form.loading') }, true);
  if (query.isError) {
    const retry = <RetryButton disabled={query.isFetching} onClick={() => void query.refetch()} />;
    return without({ text: unreadText ?? t('organizations.page.error'), action: retry });
  }
  // Reading has ended without an error and without an active organization, so the user is sent to
  // choose one.
  const choose = <LinkButton to={ORGANIZATIONS_PATH} label={t('organizations.members.chooseOrganization')} />;
  return without({ text: t('organizations.members.noActive'), action: choose });
}
