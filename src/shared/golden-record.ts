import { parseDateTime } from './date-time.ts';
import {
  getDisplayFieldValue,
  getFieldValue,
  getNormalizedValue,
  knownValue,
  preferredValue,
  type Record,
  setNestedPath,
} from './record-fields.ts';
import { type FieldDef, getGoldenRecordFields, type SchemaConfig } from './use-cases.ts';

/** One record that stands for a whole entity. That of a single record is the record itself: never change it. */
export type GoldenRecord = Partial<Record>;

interface Dated {
  record: Record;
  time: number | undefined;
}

type Members = { [member: string]: unknown };

/** From so many records on, a golden record is kept for the next view of the same entity: reading them takes long. */
const MANY_RECORDS = 500;
const kept = new WeakMap<readonly Record[], { config: SchemaConfig; golden: GoldenRecord }>();

export function computeGoldenRecord(records: readonly Record[] | null | undefined, config: SchemaConfig): GoldenRecord {
  if (!records || records.length < 2) return records?.[0] ?? {};
  if (records.length < MANY_RECORDS) return electGoldenRecord(records, config);
  const known = kept.get(records);
  if (known?.config === config) return known.golden;
  const golden = electGoldenRecord(records, config);
  kept.set(records, { config, golden });
  return golden;
}

function electGoldenRecord(records: readonly Record[], config: SchemaConfig): GoldenRecord {
  const golden: Members = {};
  const normalized: Members = {};
  for (const field of config.fields) {
    if (field.id.includes('.') || field.id === 'recordedAt') continue;
    // Both forms come from one record, so that the copy always belongs to the value beside it.
    const winner = electRecord(records, field);
    if (!winner) continue;
    const value = getFieldValue(winner, field.id);
    if (value !== '') golden[field.id] = value;
    const copy = field.normalized ? getNormalizedValue(winner, field.id) : '';
    if (copy !== '') normalized[field.id] = copy;
  }

  const dated = records.map((record) => ({ record, time: parseTimestamp(record.recordedAt) }));
  const [newest] = dated.filter(hasTime).sort((a, b) => b.time - a.time);
  if (newest) golden.recordedAt = newest.record.recordedAt;

  for (const blockId of blockIds(config)) {
    const record = electBlockRecord(dated, config, blockId);
    if (!record) continue;
    copyBlock(record, blockId, golden);
    leaveOutPlaceholders(golden, record, records, config, blockId);
    copyBlock(record.normalized, blockId, normalized);
  }
  if (Object.keys(normalized).length > 0) golden.normalized = normalized;
  return golden;
}

type ReadValue = (record: Record, field: FieldDef) => string;

function electRecord(records: readonly Record[], field: FieldDef): Record | undefined {
  return commonest(records, field, knownValue) ?? commonest(records, field, preferredValue);
}

/** The first record that holds the commonest value of the field. */
function commonest(records: readonly Record[], field: FieldDef, read: ReadValue): Record | undefined {
  const votes = new Map<string, { record: Record; count: number }>();
  for (const record of records) {
    const value = read(record, field).trim();
    if (value === '') continue;
    const vote = votes.get(value);
    if (vote) vote.count++;
    else votes.set(value, { record, count: 1 });
  }
  let winner: { record: Record; count: number } | undefined;
  for (const vote of votes.values()) if (!winner || vote.count > winner.count) winner = vote;
  return winner?.record;
}

function blockIds(config: SchemaConfig): Set<string> {
  return new Set(config.fields.filter(({ id }) => id.includes('.')).map(({ id }) => id.slice(0, id.indexOf('.'))));
}

/** Blocks are taken whole: a street must never meet another record's city. */
function electBlockRecord(dated: readonly Dated[], config: SchemaConfig, blockId: string): Record | undefined {
  const fields = config.fields.filter((field) => field.id.startsWith(`${blockId}.`));
  const texts = fields.filter((field) => field.type !== 'number'); // coordinates alone are no address
  const counted = texts.length > 0 ? texts : fields;
  return blockRecord(dated, counted, knownValue) ?? blockRecord(dated, counted, preferredValue);
}

function blockRecord(dated: readonly Dated[], fields: readonly FieldDef[], read: ReadValue): Record | undefined {
  const candidates = dated
    .map(({ record, time }) => {
      const values = fields.map((field) => read(record, field).trim());
      const completeness = values.filter((value) => value !== '').length;
      return { record, time, completeness, key: values.join('\0').toLowerCase() };
    })
    .filter(({ completeness }) => completeness > 0);

  // The sorts are stable: among equals the earliest record wins.
  const [newest] = candidates.filter(hasTime).sort((a, b) => b.time - a.time || b.completeness - a.completeness);
  if (newest) return newest.record;
  const frequencies = new Map<string, number>();
  for (const { key } of candidates) frequencies.set(key, (frequencies.get(key) ?? 0) + 1);
  const [fullest] = candidates.sort(
    (a, b) => b.completeness - a.completeness || frequencies.get(b.key)! - frequencies.get(a.key)!,
  );
  return fullest?.record;
}

function hasTime<Item extends { time: number | undefined }>(item: Item): item is Item & { time: number } {
  return item.time !== undefined;
}

function copyBlock(from: object | null | undefined, blockId: string, to: Members): void {
  const block = (from as Members | null | undefined)?.[blockId];
  if (Array.isArray(block)) to[blockId] = [...block];
  else if (typeof block === 'object' && block !== null) to[blockId] = { ...block };
}

/** No other record's value takes the place: it would belong to another address. */
function leaveOutPlaceholders(
  golden: Members,
  record: Record,
  records: readonly Record[],
  config: SchemaConfig,
  blockId: string,
): void {
  for (const field of config.fields) {
    const [id, member, ...deeper] = field.id.split('.');
    const isPlaceholder = getFieldValue(record, field.id) !== '' && knownValue(record, field) === '';
    if (id !== blockId || deeper.length > 0 || !isPlaceholder) continue;
    const block = golden[blockId];
    if (!Array.isArray(block) && records.some((other) => knownValue(other, field) !== '')) {
      delete (block as Members | undefined)?.[member!];
    }
  }
}

export function parseTimestamp(raw: unknown): number | undefined {
  return typeof raw === 'string' ? parseDateTime(raw) : undefined;
}

/** The distinct sources of an entity's records, in order of first appearance. */
export function entitySources(records: readonly Record[]): string[] {
  return [...new Set(records.map((record) => getFieldValue(record, 'source')))].filter((source) => source !== '');
}

/** The golden record as people see it, as one nested object for the clipboard and for agents. */
export function goldenRecordJson(record: GoldenRecord, config: SchemaConfig, sources: readonly string[]): object {
  const json: Members = {};
  for (const field of getGoldenRecordFields(config)) {
    const text = getDisplayFieldValue(record, config, field.id);
    if (text !== '') setNestedPath(json, field.id, text);
  }
  if (sources.length > 0) json.sources = sources;
  return json;
}
