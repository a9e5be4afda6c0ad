import { useTranslation } from 'react-i18next';
import { computeGoldenRecord } from '../../../shared/golden-record.ts';
import { Button } from '../../components/ui/Button.tsx';
import { ViewState } from '../../components/ui/ViewState.tsx';
import { useConnectionSchemaConfig } from '../../connection/active-connection.ts';
import { useEntityByRecordLookup } from '../../connection/use-entity-lookup.ts';
import { entityLabel } from '../../lib/entity-label.ts';
import { useExplorationWorkspace } from '../workspace/ExplorationWorkspaceProvider.tsx';
import { useShowInRoute } from '../workspace/use-tab-actions.ts';

/**
 * In place of an entity that isn't there. It may have been split, or have joined another one, without a word to this tab:
 * leads on to the entity that now holds the record which this one had.
 */
export function UnknownEntity({ entityId, recordId }: { entityId: string; recordId: string | null }) {
  const { t } = useTranslation();
  const config = useConnectionSchemaConfig();
  const { entity } = useEntityByRecordLookup(recordId);
  const { openEntity } = useExplorationWorkspace();
  const showInRoute = useShowInRoute();
  const open = (id: string) => {
    openEntity(id, 'related');
    showInRoute(id);
  };
  const action = entity && config && (
    <Button variant="outline" size="sm" onClick={() => open(entity.id)}>
      {t('exploration.tabs.openHolding', {
        name: entityLabel(computeGoldenRecord(entity.records, config), config) || entity.id,
      })}
    </Button>
  );
  return (
    <ViewState kind="empty" action={action}>
      {t('exploration.tabs.noEntityFound', { id: entityId })}
    </ViewState>
  );
}
