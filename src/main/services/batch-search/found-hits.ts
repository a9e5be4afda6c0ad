import type { BatchSearchHit } from '../../../shared/batch-search.ts';
import { entityCoherence } from '../../../shared/fingerprint.ts';
import { computeGoldenRecord, entitySources } from '../../../shared/golden-record.ts';
import { summarize } from '../../../shared/record-fields.ts';
import { collectFieldValueSets, searchStripFields, sharedAttributeIds } from '../../../shared/related-entities.ts';
import type { SchemaConfig } from '../../../shared/use-cases.ts';
import type { SearchedEntity } from '../engine-access/local-search.ts';

/** What is kept of the entities that a search found. `query` is the row as a record, to see what they share. */
export function foundHits(entities: readonly SearchedEntity[], query: object, config: SchemaConfig): BatchSearchHit[] {
  const fields = searchStripFields(config);
  const searched = collectFieldValueSets([query], fields);
  return entities.map(({ id, records, score, hitScore, hits }, at) => ({
    rank: at + 1,
    entityId: id,
    label: (records.length > 0 && summarize(computeGoldenRecord(records, config), config)) || id,
    recordCount: records.length,
    sources: entitySources(records).sort(),
    ...(typeof score === 'number' && { score }),
    ...(typeof hitScore === 'number' && { hitScore }),
    ...(hits && { hitsByRecord: hits, rulesFired: [...new Set(Object.values(hits).flat())].sort() }),
    ...(records.length > 0 && {
      matchedFields: sharedAttributeIds(searched, records, fields),
      ...agreementOf(records, config),
    }),
  }));
}

function agreementOf(records: SearchedEntity['records'], config: SchemaConfig) {
  const { model, tier } = entityCoherence({ records }, config);
  return {
    fingerprint: Object.fromEntries(model.axes.map(({ field, distinctTrue }) => [field.id, distinctTrue])),
    coherence: tier,
  };
}
