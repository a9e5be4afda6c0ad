/*
 * Shows one entity as diagrams, a table of its records, its related entities and, where reviews
 * are available, their history. The table reports what its filter leaves, and the diagrams draw
 * that instead of the whole entity as long as the switch is on.
 */
import { startTransition, useState } from 'react';
import type { Entity } from '../../../../shared/record-fields.ts';
import type { SchemaConfig } from '../../../../shared/use-cases.ts';
import { useReviewAvailable } from '../../../review/availability.ts';
import { ReviewHistoryPanel } from '../../../review/ReviewHistory/ReviewHistoryPanel.tsx';
import { EntityDiagrams } from '../../diagrams/EntityDiagrams/EntityDiagrams.tsx';
import { RecordsTable } from '../RecordsTable/RecordsTable.tsx';
import { RelatedEntities } from '../RelatedEntities/RelatedEntities.tsx';
import type { RelatedEntitiesState } from '../RelatedEntities/use-related-entities.ts';
import { useApplyToDiagrams } from './use-apply-to-diagrams.ts';

/** What the program shows of one entity. */
export function EntityView({
  entity,
  config,
  related,
}: {
  entity: Entity;
  config: SchemaConfig;
  related: RelatedEntitiesState;
}) {
  const hasReviews = useReviewAvailable();
  const [applies, setApplies] = useApplyToDiagrams();
  // Kept with the entity it was filtered from. When a new entity object arrives, `of` no longer
  // matches and the diagrams draw the whole entity until the table reports again. The update is a
  // transition, so redrawing the diagrams doesn't hold up typing in the filter.
  const [filtered, setFiltered] = useState({ of: entity, left: entity });
  return (
    <>
      <EntityDiagrams
        entity={entity}
        viewEntity={applies && filtered.of === entity ? filtered.left : entity}
        config={config}
        mcpEntityId={entity.id}
      />
      <RecordsTable
        entity={entity}
        config={config}
        onFilterChange={(left) =>
          startTransition(() => setFiltered({ of: entity, left: left === entity ? entity : { ...entity, ...left } }))
        }
        applyToDiagrams={applies}
        onApplyToDiagramsChange={setApplies}
      />
      <RelatedEntities entity={entity} config={config} related={related} />
      {hasReviews && <ReviewHistoryPanel entity={entity} config={config} hideWhenEmpty />}
    </>
  );
}
