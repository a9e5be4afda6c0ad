import { useTranslation } from 'react-i18next';
import { computeGoldenRecord } from '../../../shared/golden-record.ts';
import type { SchemaConfig } from '../../../shared/use-cases.ts';
import { Button } from '../../components/ui/Button.tsx';
import { ViewState } from '../../components/ui/ViewState.tsx';
import { useEntityByRecordLookup } from '../../connection/use-entity-lookup.ts';
import { entityLabel } from '../../lib/entity-label.ts';
import { useExplorationWorkspace } from '../workspace/ExplorationWorkspaceProvider.tsx';
import { useShowInRoute } from '../workspace/use-tab-actions.ts';

/**
 * In place of an entity that isn't there. Deployments tell nobody when one was split or has joined another: leads on to
 * the entity that now holds the record which this one had.
 */
export function UnknownEntity({
  entityId,
  recordId,
  config,
}: {
  entityId: string;
  recordId: string | null;
  config: SchemaConfig | null;
}) {
  const { t } = useTranslation();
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
