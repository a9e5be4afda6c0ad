import type { Record as EntityRecord } from '../../../../shared/record-fields.ts';
import type { SchemaConfig } from '../../../../shared/use-cases.ts';
import { attributeValues } from '../../../lib/attribute-variation.ts';

/** How well a field tells apart the parts that an entity would be split into. All shares run from 0 to 1. */
export interface SplitAttributeScore {
  id: string;
  distinctValues: number;
  score: number;
  /** The share of all records that stand in a part and have a value. */
  coverage: number;
  /** How much the records of one part agree. */
  consolidation: number;
  /** How far values keep to one part, beyond what parts of these sizes give by chance. */
  exclusivity: number;
}

/** Best first; nothing to rank until there are two parts. */
export function rankSplitAttributes(
  records: readonly EntityRecord[],
  parts: readonly (readonly string[])[],
  fieldIds: readonly string[],
  config: SchemaConfig,
): SplitAttributeScore[] {
  if (parts.length < 2 || records.length === 0) return [];
  const partOf = new Map(parts.flatMap((ids, part) => ids.map((id) => [id, part] as const)));
  return fieldIds
    .map((id) => {
      /** Per value, how many records of each part have it. */
      const counts = new Map<string, number[]>();
      const presentIn: number[] = parts.map(() => 0);
      for (const record of records) {
        const part = partOf.get(record.id);
        if (part === undefined) continue;
        for (const value of attributeValues(record, config, id)) {
          const ofValue = counts.get(value) ?? parts.map(() => 0);
          ofValue[part]!++;
          counts.set(value, ofValue);
          presentIn[part]!++;
        }
      }
      const values = [...counts.values()];
      const distinctValues = values.length;
      const present = sum(presentIn);
      if (present === 0) return { id, distinctValues, score: 0, coverage: 0, consolidation: 0, exclusivity: 0 };

      const coverage = present / records.length;
      const consolidation = consolidationOf(values, presentIn);
      const exclusivity = exclusivityOf(values, presentIn);
      const score = coverage * consolidation * exclusivity;
      return { id, distinctValues, score, coverage, consolidation, exclusivity };
    })
    .sort((x, y) => y.score - x.score);
}

function consolidationOf(values: readonly number[][], presentIn: readonly number[]): number {
  const parts = presentIn
    .map((present, part) => ({ present, distinct: values.filter((counts) => counts[part]! > 0).length }))
    .filter(({ present }) => present >= 2);
  if (parts.length === 0) return 1;
  return weightedMean(
    parts.map(({ present, distinct }) => ({ value: (present - distinct) / (present - 1), weight: present })),
  );
}

function exclusivityOf(values: readonly number[][], presentIn: readonly number[]): number {
  const repeated = values
    .map((counts) => ({ total: sum(counts), largest: Math.max(...counts) }))
    .filter(({ total }) => total >= 2);
  if (repeated.length === 0) return 1;
  const purity = weightedMean(repeated.map(({ total, largest }) => ({ value: largest / total, weight: total - 1 })));
  const expected = Math.max(...presentIn) / sum(presentIn);
  return expected >= 1 ? 0 : Math.max(0, (purity - expected) / (1 - expected));
}

function weightedMean(items: readonly { value: number; weight: number }[]): number {
  return sum(items.map(({ value, weight }) => value * weight)) / sum(items.map(({ weight }) => weight));
}

const sum = (numbers: readonly number[]) => numbers.reduce((total, number) => total + number, 0);
