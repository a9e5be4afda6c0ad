import { comparable } from '../../../../shared/column-profile/cell-values.ts';
import {
  type Record as EntityRecord,
  entityValueReader,
  getDisplayFieldValue,
} from '../../../../shared/record-fields.ts';
import type { SchemaConfig } from '../../../../shared/use-cases.ts';

export type Side = 'A' | 'B';

/** What the records of one or two entities hold for an attribute: texts that differ in case or blanks only are one. */
export interface OverlapValue {
  /** As people read it. */
  value: string;
  /** Empty for the records without a value. */
  key: string;
  /** How many records of each side have it. */
  a: number;
  b: number;
  kind: 'aOnly' | 'shared' | 'bOnly';
  /** All forms in which the records hold it. */
  filterValues: string[];
}

export interface OverlapAxis {
  id: string;
  /** From top to bottom; the shared ones lie between the others. */
  aOnly: OverlapValue[];
  shared: OverlapValue[];
  bOnly: OverlapValue[];
}

/** A record on its way from axis to axis. */
export interface OverlapPath {
  side: Side;
  /** Of its value on each axis. */
  keys: string[];
}

export interface OverlapModel {
  axes: OverlapAxis[];
  paths: OverlapPath[];
  /** Over all axes, without those that stand for no value. */
  sharedCount: number;
}

/** One entity alone is all on side A. */
export function buildOverlapModel(
  recordsA: readonly EntityRecord[],
  recordsB: readonly EntityRecord[],
  axisIds: readonly string[],
  config: SchemaConfig,
): OverlapModel {
  const values = axisIds.map(() => new Map<string, OverlapValue>());
  const readers = axisIds.map((id) => entityValueReader([...recordsA, ...recordsB], config, id));
  const pathOf = (record: EntityRecord, side: Side): OverlapPath => ({
    side,
    keys: axisIds.map((id, axis) => countValue(values[axis]!, readers[axis]!(record), record, side, id, config)),
  });
  const paths = [...recordsA.map((record) => pathOf(record, 'A')), ...recordsB.map((record) => pathOf(record, 'B'))];
  const axes = axisIds.map((id, axis) => ({ id, ...orderValues([...values[axis]!.values()]) }));
  const sharedCount = axes.reduce((sum, { shared }) => sum + shared.filter(({ key }) => key !== '').length, 0);
  return { axes, paths, sharedCount };
}

function countValue(
  values: Map<string, OverlapValue>,
  raw: string,
  record: EntityRecord,
  side: Side,
  fieldId: string,
  config: SchemaConfig,
): string {
  const key = comparable(raw).trim();
  let known = values.get(key);
  if (!known) {
    known = { value: '', key, a: 0, b: 0, kind: 'shared', filterValues: [] };
    values.set(key, known);
  }
  if (!known.value && key) known.value = getDisplayFieldValue(record, config, fieldId);
  if (!known.filterValues.includes(raw)) known.filterValues.push(raw);
  known[side === 'A' ? 'a' : 'b']++;
  return key;
}

const byKey = (x: OverlapValue, y: OverlapValue) => (x.key < y.key ? -1 : x.key > y.key ? 1 : 0);

/** The values of one side alone lie the further out the more records hold them; the largest shared ones in the middle. */
function orderValues(values: OverlapValue[]): Omit<OverlapAxis, 'id'> {
  for (const value of values) value.kind = value.b === 0 ? 'aOnly' : value.a === 0 ? 'bOnly' : 'shared';
  const ofKind = (kind: OverlapValue['kind']) => values.filter((value) => value.kind === kind);
  const rising = ofKind('shared').sort((x, y) => x.a + x.b - (y.a + y.b) || byKey(x, y));
  const half = Math.ceil(rising.length / 2);
  return {
    aOnly: ofKind('aOnly').sort((x, y) => y.a - x.a || byKey(x, y)),
    shared: [...rising.slice(half), ...rising.slice(0, half).reverse()],
    bOnly: ofKind('bOnly').sort((x, y) => x.b - y.b || byKey(x, y)),
  };
}
