import type { ConsistencyValue } from '../../../../../shared/record-fields.ts';

export type Verdict = 'conflict' | 'compatible';

export interface Slice {
  value: string;
  /** How many records hold it. */
  count: number;
}

/** What the records of both entities hold for one thing that consistency rules compare. */
export interface ComparedKey {
  key: string;
  a: Slice[];
  b: Slice[];
  verdict: Verdict;
}

/** A key conflicts where both sides hold values for it that aren't all the same. */
export function compareConsistency(
  valuesA: readonly ConsistencyValue[],
  valuesB: readonly ConsistencyValue[],
): { keys: ComparedKey[]; verdict: Verdict } {
  const names = new Set([...valuesA, ...valuesB].map(({ key }) => key).filter(Boolean));
  const keys = [...names].map((key) => {
    const [a, b] = [slicesOf(valuesA, key), slicesOf(valuesB, key)];
    const different = new Set([...a, ...b].map(({ value }) => value)).size;
    const verdict: Verdict = a.length > 0 && b.length > 0 && different > 1 ? 'conflict' : 'compatible';
    return { key, a, b, verdict };
  });
  return { keys, verdict: keys.some(({ verdict }) => verdict === 'conflict') ? 'conflict' : 'compatible' };
}

function slicesOf(values: readonly ConsistencyValue[], key: string): Slice[] {
  return values
    .filter((each) => each.key === key && each.value)
    .map(({ value, count }) => ({ value, count: Math.max(0, count) }))
    .sort((x, y) => y.count - x.count || (x.value < y.value ? -1 : x.value > y.value ? 1 : 0));
}
