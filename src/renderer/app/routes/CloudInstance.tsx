/*
 * Reads one cloud instance by its id and gives it to a render function, so the pages for editing
 * and exporting share the views for loading, missing and failed.
 */
import type { ReactElement } from 'react';
import { useTranslation } from 'react-i18next';
import type { SaasInstance } from '../../../shared/saas-account.ts';
import { RetryButton } from '../../components/ui/RetryButton.tsx';
import { ViewState } from '../../components/ui/ViewState.tsx';
import { LinkButton } from '../../features/organizations/LinkButton.tsx';
import { useExternalInstance } from '../../features/profiles/queries.ts';
import { ipcErrorMessage } from '../../lib/ipc-error-message.ts';

interface CloudInstanceProps {
  id: string;
  /**
   * Called only with an instance that was found, so a page needs no case for null.
   */
  children: (instance: SaasInstance) => ReactElement;
}

/** Reads the cloud instance that a page is about. */
export function CloudInstance({ id, children }: CloudInstanceProps) {
  const { t } = useTranslation();
  const { data: instance, error, isPending, isFetching, refetch } = useExternalInstance(id);
  if (isPending) return <ViewState kind="loading">{t('app.loadingProfile')}</ViewState>;
  // Comes before the error, so an instance that is at hand stays on screen even when there is an
  // error as well.
  if (instance) return children(instance);
  // Null is an answer, there is no such instance, so the way back is offered and not a retry.
  // Undefined means no answer and falls through to the error view.
  if (instance === null) {
    const back = <LinkButton to="/profiles" label={t('organizations.profilePage.backToProfiles')} />;
    return (
      <ViewState kind="empty" action={back}>
        {t('profiles.page.cloudMissing', { id })}
      </ViewState>
    );
  }
  return (
    <ViewState
      kind="error"
      detail={error ? ipcErrorMessage(error) : undefined}
      action={<RetryButton disabled={isFetching} onClick={() => void refetch()} />}
    >
      {t('profiles.page.cloudFailed')}
    </ViewState>
  );
}
