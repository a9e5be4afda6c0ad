/*
 * Draws the tab of one entity: a header with facts and a menu, then notices, then one body. A
 * single lookup feeds it all, but its entity passes through a deferred copy, and the golden
 * record, facts, related entities, menu and view are built from that copy. Whether the entity is
 * unknown is asked of the lookup itself. The body is the view, the notice for an unknown entity,
 * placeholder bars, or nothing while the connection isn't ready or the lookup failed.
 */
import { useDeferredValue, useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import { computeGoldenRecord } from '../../../shared/golden-record.ts';
import type { WorkspaceTab } from '../../../shared/ipc-contracts/workspace.ts';
import { summarize } from '../../../shared/record-fields.ts';
import { ExternalConnectionNotice } from '../../components/ExternalConnectionNotice.tsx';
import { PlaceholderBars } from '../../components/PlaceholderBars.tsx';
import { PageLayout } from '../../components/page/PageLayout.tsx';
import { useActiveConnection, useConnectionSchemaConfig } from '../../connection/active-connection.ts';
import { useEntityLookup } from '../../connection/use-entity-lookup.ts';
import { useWorkspaceTab } from '../../lib/workspace-tab.ts';
import { EntityFailure } from './EntityFailure.tsx';
import { EntityView } from './EntityView/EntityView.tsx';
import { useEntityHeaderMenu } from './EntityView/use-entity-header-menu.tsx';
import { useEntityFactItems } from './entity-facts.tsx';
import { useRelatedEntities } from './RelatedEntities/use-related-entities.ts';
import { UnknownEntity } from './UnknownEntity.tsx';
import { useLastRecordId } from './use-last-record-id.ts';
import { useRememberEntity } from './use-remember-entity.ts';

export function EntityTabView({ tab: { entityId } }: { tab: Extract<WorkspaceTab, { kind: 'entity' }> }) {
  const { t } = useTranslation();
  const connection = useActiveConnection();
  const config = useConnectionSchemaConfig();
  const lookup = useEntityLookup(entityId);
  // A large entity takes a while to draw: deferred, its parts are drawn in turns, between which the page answers clicks.
  const entity = useDeferredValue(lookup.entity, null);
  // Needs both the entity and the schema config. Until both are there the result is falsy, and the
  // title falls back to the id.
  const golden = useMemo(() => entity && config && computeGoldenRecord(entity.records, config), [entity, config]);
  // A tab in the background passes null, so just the active tab hands its entity over to be
  // remembered.
  useRememberEntity(useWorkspaceTab()?.active ? entity : null, golden);
  const related = useRelatedEntities(entity, config);
  const meta = useEntityFactItems(entity);
  const recordId = useLastRecordId(lookup);
  const { action, dialog } = useEntityHeaderMenu(lookup, { entityId, entity, config, related });
  // Stands below the hooks because React needs the same hooks in the same order on each render.
  if (connection.kind === 'none') return null;

  // Asks lookup.entity, not the deferred entity: that one is still null for a moment after the
  // lookup has found something, and the tab would briefly call a known entity unknown.
  const isUnknown = lookup.settled && !lookup.entity;
  const header = {
    overline: t('exploration.tabs.kickerEntityDetail'),
    title: (golden && config && summarize(golden, config)) || entityId || t('exploration.tabs.resolving'),
    isEntity: true,
    ...(entity ? { meta } : connection.ready && !isUnknown && { description: t('exploration.tabs.loadingEntity') }),
    action,
  };
  return (
    <PageLayout header={header}>
      <ExternalConnectionNotice />
      <EntityFailure lookups={[lookup]} />
      {entity && config ? (
        <EntityView entity={entity} config={config} related={related} />
      ) : !connection.ready || lookup.error ? null : isUnknown ? (
        // Anew with each answer: a deployment may still be at work on where the records go.
        <UnknownEntity key={lookup.fetchedAt} entityId={entityId} recordId={recordId} />
      ) : (
        <PlaceholderBars />
      )}
      {dialog}
    </PageLayout>
  );
}
