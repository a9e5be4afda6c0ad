import { type CoherenceTier, entityCoherence, type FingerprintModel } from './fingerprint.ts';
import { computeGoldenRecord, type GoldenRecord } from './golden-record.ts';
import { type Entity, fieldById, preferredValue, summarize } from './record-fields.ts';
import type { SchemaConfig } from './use-cases.ts';

/** What tables of entities show of one: work it out once for each entity, since it reads all its records. */
export interface EntityRow {
  golden: GoldenRecord;
  /** The id where the golden record has none. */
  name: string;
  /** Empty where the schema has no such field. */
  email: string;
  model: FingerprintModel;
  tier: CoherenceTier;
}

export function deriveEntityRow({ id, records }: Pick<Entity, 'id' | 'records'>, config: SchemaConfig): EntityRow {
  const golden = computeGoldenRecord(records, config);
  const emailField = fieldById(config, 'email');
  return {
    golden,
    name: summarize(golden, config) || id,
    email: emailField ? preferredValue(golden, emailField) : '',
    ...entityCoherence({ records }, config),
  };
}
