import { entityValueReader, fieldById } from './record-fields.ts';
import { type FieldDef, getAttributeFields, type SchemaConfig } from './use-cases.ts';

/** How far the records of an entity agree. */
export type CoherenceTier = 'strong' | 'moderate' | 'weak';

/** The number of different values per field. */
type DistinctCounts = { readonly [fieldId: string]: number };

export interface FingerprintAxis {
  field: FieldDef;
  /** The different values of the entity's records, as far as the radar draws them. */
  distinct: number;
  distinctTrue: number;
}

/** How many different values the records of one entity hold in each field. */
export interface FingerprintModel {
  axes: FingerprintAxis[];
  distinctByFieldId: DistinctCounts;
  distinctTrueByFieldId: DistinctCounts;
}

const MAX_DISTINCT = 6;
const DEFAULT_AXES = 6;

/** The fields that a fingerprint compares as long as the user chose no others. */
export function defaultAxisIds(config: SchemaConfig): string[] {
  const attributes = getAttributeFields(config);
  return (attributes.length > 0 ? attributes : config.fields).slice(0, DEFAULT_AXES).map((field) => field.id);
}

/** As many fields as a radar shows of those that were stored or asked for, filled up from the default ones. */
export function sanitizeAxisIds(wanted: unknown, config: SchemaConfig): string[] | undefined {
  if (!Array.isArray(wanted)) return undefined;
  const known = wanted.filter((id) => typeof id === 'string' && fieldById(config, id));
  return known.length === 0 ? undefined : [...new Set([...known, ...defaultAxisIds(config)])].slice(0, DEFAULT_AXES);
}

export function buildFingerprintModel(
  entity: { readonly records: readonly object[] },
  config: SchemaConfig,
  axisIds: readonly string[],
): FingerprintModel {
  const counts = config.fields.map((field) => {
    const readValue = entityValueReader(entity.records, config, field.id);
    const values = new Set(entity.records.map((record) => readValue(record).trim().toLowerCase()));
    values.delete('');
    return [field.id, values.size] as const;
  });
  return fingerprintModelFromCounts(config, axisIds, Object.fromEntries(counts));
}

export function fingerprintModelFromCounts(
  config: SchemaConfig,
  axisIds: readonly string[],
  counts: DistinctCounts,
): FingerprintModel {
  const capped = Object.entries(counts).map(([id, count]) => [id, Math.min(count, MAX_DISTINCT)] as const);
  const distinctByFieldId = Object.fromEntries(capped);
  const axes = axisIds.flatMap((id) => {
    const field = fieldById(config, id);
    return field ? [{ field, distinct: countOf(distinctByFieldId, id), distinctTrue: countOf(counts, id) }] : [];
  });
  return { axes, distinctByFieldId, distinctTrueByFieldId: { ...counts } };
}

function countOf(counts: DistinctCounts, fieldId: string): number {
  return Object.hasOwn(counts, fieldId) ? counts[fieldId]! : 0;
}

export function deriveCoherenceTier(
  distinctByFieldId: DistinctCounts,
  axisIds: readonly string[],
  recordCount: number,
): CoherenceTier {
  if (recordCount <= 1) return 'strong';
  const divergent = axisIds.map((id) => countOf(distinctByFieldId, id)).filter((count) => count > 1);
  if (divergent.length === 0) return 'strong';
  return divergent.length === 1 && divergent[0] === 2 ? 'moderate' : 'weak';
}

/** The fingerprint of an entity over the default axes, with the tier that it amounts to. */
export function entityCoherence(
  entity: { readonly records: readonly object[] },
  config: SchemaConfig,
): { model: FingerprintModel; tier: CoherenceTier } {
  const axisIds = defaultAxisIds(config);
  const model = buildFingerprintModel(entity, config, axisIds);
  return { model, tier: deriveCoherenceTier(model.distinctByFieldId, axisIds, entity.records.length) };
}
