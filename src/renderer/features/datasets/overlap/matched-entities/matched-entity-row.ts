import type { DatasetEntity } from '../../../../../shared/dataset-overlap.ts';
import type { EntityRow } from '../../../../../shared/entity-rows.ts';
import type { CoherenceTier } from '../../../../../shared/fingerprint.ts';
import { COHERENCE_RANK } from '../../../lookup/cells/coherence.ts';
import { type CompositionSegment, compositionOf } from '../../../lookup/cells/composition.ts';

/** An entity of the overlap, with what its records tell once they are read. */
export interface MatchedEntityRow {
  entity: DatasetEntity;
  facts: EntityRow | undefined;
  /** Its records were asked for in vain. */
  isUnreadable?: boolean;
}

export const goldenOf = ({ facts }: MatchedEntityRow) => facts?.golden;
export const nameOf = ({ entity, facts }: MatchedEntityRow) => facts?.name ?? entity.id;
/** An entity that isn't read yet counts as one without a contradiction. */
export const tierOf = ({ facts }: MatchedEntityRow): CoherenceTier => facts?.tier ?? 'strong';
export const coherenceRank = (row: MatchedEntityRow) => COHERENCE_RANK[tierOf(row)];
export const riskScore = (row: MatchedEntityRow) => 4 - coherenceRank(row);

/** How many values too many the records hold. */
export const messiness = ({ facts }: MatchedEntityRow) =>
  (facts?.model.axes ?? []).reduce((sum, { distinct }) => sum + Math.max(0, distinct - 1), 0);

/** How a dataset is named beside its entities. */
export interface DatasetLabel {
  letter: string;
  fileName: string;
}

/** What each dataset contributes to an entity; those without a label are left out. */
export function entityComposition(
  { batchIds, recordsByBatch }: Pick<DatasetEntity, 'batchIds' | 'recordsByBatch'>,
  labels: ReadonlyMap<string, DatasetLabel>,
): CompositionSegment[] {
  return compositionOf(
    batchIds.flatMap((batchId) => {
      const label = labels.get(batchId);
      return label ? [{ letter: label.letter, count: recordsByBatch[batchId] ?? 0, title: label.fileName }] : [];
    }),
  );
}
