/*
 * Draws one entity with the diagram that can also compare two: without recordsB, it has no badges
 * and no legend. An empty label gives way to the id.
 */
import { entityLabel } from '../../../lib/entity-label.ts';
import type { DiagramInput } from '../diagram-input.ts';
import { AttributeOverlap } from './AttributeOverlap.tsx';

/** The values of one entity, from attribute to attribute. */
export function AttributeFlow({ entity, config, golden }: DiagramInput) {
  return (
    <AttributeOverlap
      recordsA={entity.records}
      config={config}
      nameA={entityLabel(golden, config) || entity.id}
      filterScope={entity.id}
      axesKey="entity-overlap-axes"
    />
  );
}
