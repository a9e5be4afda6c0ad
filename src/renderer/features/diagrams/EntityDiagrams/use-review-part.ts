/*
 * Keeps which part of a split entity the user has picked and derives the entity to draw from it:
 * the records and links of that part, or the entity unchanged when none is picked. Parts are on
 * offer only in a review, outside the detailed mode.
 */
import { useMemo, useState } from 'react';
import type { EntityDiagramMode } from '../../../../shared/diagram-modes.ts';
import type { Entity } from '../../../../shared/record-fields.ts';
import { useReviewedLinks } from '../../../review/decisions/context.ts';
import { componentSubset } from '../../../review/impact.ts';
import { useReviewSplit } from '../../../review/split.tsx';

/** Lets the diagrams of a case show one part of what the entity would fall into. The review graph draws them all. */
export function useReviewPart(entity: Entity, mode: EntityDiagramMode) {
  const { reviewing, unkeptLinks } = useReviewedLinks();
  const { parts: split } = useReviewSplit();
  const parts = reviewing && mode !== 'detailed' && split?.length ? split : null;
  const [picked, setPicked] = useState<{ of: string; part: number | null }>({ of: entity.id, part: null });
  // A pick counts only for the entity it was made on and while that part exists. If three parts
  // become two, a pick of 2 yields null and the whole entity is shown.
  const part = picked.of === entity.id && picked.part !== null && parts?.[picked.part] ? picked.part : null;
  const members = part === null ? undefined : parts?.[part];
  const shown = useMemo(
    () => (members ? { ...entity, ...componentSubset(entity.records, entity.edges, members, unkeptLinks) } : entity),
    [entity, members, unkeptLinks],
  );
  return { parts, part, onChange: (next: number | null) => setPicked({ of: entity.id, part: next }), shown };
}
