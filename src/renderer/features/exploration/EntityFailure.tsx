import { useTranslation } from 'react-i18next';
import { RetryButton } from '../../components/ui/RetryButton.tsx';
import { ViewState } from '../../components/ui/ViewState.tsx';
import { useActiveConnection } from '../../connection/active-connection.ts';
import type { EntityLookup } from '../../connection/use-entity-lookup.ts';

/** Says that an entity couldn't be read, in its place or above what was read of it before. */
export function EntityFailure({ lookups }: { lookups: readonly EntityLookup[] }) {
  const { t } = useTranslation();
  const connection = useActiveConnection();
  const error = lookups.find((lookup) => lookup.error)?.error;
  // Without a connection, that is what there is to say.
  if (!error || connection.kind === 'none' || !connection.ready) return null;
  const isReading = lookups.some(({ fetching }) => fetching);
  const readAgain = () => {
    for (const { refetch } of lookups) refetch();
  };
  return (
    <ViewState kind="error" action={<RetryButton disabled={isReading} onClick={readAgain} />}>
      {t('exploration.tabs.failedLoadEntity', { message: error.message })}
    </ViewState>
  );
}
