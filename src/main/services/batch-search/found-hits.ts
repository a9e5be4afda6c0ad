import type { BatchSearchHit } from '../../../shared/batch-search.ts';
import type { FoundEntity } from '../../../shared/entity-engine.ts';
import { buildFingerprintModel, defaultAxisIds, deriveCoherenceTier } from '../../../shared/fingerprint.ts';
import { computeGoldenRecord, entitySources } from '../../../shared/golden-record.ts';
import { summarize } from '../../../shared/record-fields.ts';
import { collectFieldValueSets, searchStripFields, sharedAttributeIds } from '../../../shared/related-entities.ts';
import { getSummaryFields, type SchemaConfig } from '../../../shared/use-cases.ts';

/** Gives what is kept of the entities that a search found. `query` is the row as a record, to see what they share. */
export type HitReader = (entities: readonly FoundEntity[], query: object) => BatchSearchHit[];

/** For the hits of a whole run: reading only the fields that count takes a third of the time. */
export function hitReader(config: SchemaConfig): HitReader {
  const compared = searchStripFields(config);
  const axisIds = defaultAxisIds(config);
  const axes = { ...config, fields: config.fields.filter(({ id }) => axisIds.includes(id)) };
  // Addresses are chosen whole: one with all its fields may win over the one with a country alone.
  const blockOf = (id: string) => id.split('.')[0]!;
  const labelled = getSummaryFields(config).map(blockOf);
  const labelling = { ...config, fields: config.fields.filter(({ id }) => labelled.includes(blockOf(id))) };

  const labelOf = (records: FoundEntity['records']) => summarize(computeGoldenRecord(records, labelling), labelling);
  const agreementOf = (records: FoundEntity['records']) => {
    const { axes: counts, distinctByFieldId } = buildFingerprintModel({ records }, axes, axisIds);
    return {
      fingerprint: Object.fromEntries(counts.map(({ field, distinctTrue }) => [field.id, distinctTrue])),
      coherence: deriveCoherenceTier(distinctByFieldId, axisIds, records.length),
    };
  };

  return (entities, query) => {
    const searched = collectFieldValueSets([query], compared);
    return entities.map(({ id, records, score, hitScore, hits }, at) => ({
      rank: at + 1,
      entityId: id,
      label: (records.length > 0 && labelOf(records)) || id,
      recordCount: records.length,
      sources: entitySources(records).sort(),
      ...(typeof score === 'number' && { score }),
      ...(typeof hitScore === 'number' && { hitScore }),
      ...(hits && { hitsByRecord: hits, rulesFired: [...new Set(Object.values(hits).flat())].sort() }),
      ...(records.length > 0 && {
        matchedFields: sharedAttributeIds(searched, records, compared),
        ...agreementOf(records),
      }),
    }));
  };
}
