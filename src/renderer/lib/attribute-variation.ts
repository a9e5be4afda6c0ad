import { type Record as EntityRecord, entityValueReader, getPreferredFieldValue } from '../../shared/record-fields.ts';
import type { SchemaConfig } from '../../shared/use-cases.ts';

/** How well a field groups the records of one entity. All shares run from 0 to 1. */
export interface EntityAttributeScore {
  id: string;
  score: number;
  /** The share of records that have a value. */
  coverage: number;
  /** How many records share their value with others. */
  consolidation: number;
  /** How evenly the records spread over several values. */
  diversity: number;
  distinctValues: number;
}

/** The field's value as it counts in comparisons of attributes: a list, empty without a value. */
export function attributeValues(record: EntityRecord, config: SchemaConfig, fieldId: string): string[] {
  return comparedForms(getPreferredFieldValue(record, config, fieldId));
}

function comparedForms(text: string): string[] {
  const value = text.trim().replace(/\s+/g, ' ').toLowerCase();
  return value === '' ? [] : [value];
}

/** Best first. The best field has a value in most records and splits them into a few groups of similar size. */
export function rankEntityAttributes(
  records: readonly EntityRecord[],
  fieldIds: readonly string[],
  config: SchemaConfig,
): EntityAttributeScore[] {
  if (records.length === 0) return [];
  return fieldIds
    .map((id) => {
      const counts = new Map<string, number>();
      let present = 0;
      const readValue = entityValueReader(records, config, id);
      for (const value of records.flatMap((record) => comparedForms(readValue(record)))) {
        counts.set(value, (counts.get(value) ?? 0) + 1);
        present++;
      }
      const distinctValues = counts.size;
      if (present === 0) return { id, score: 0, coverage: 0, consolidation: 0, diversity: 0, distinctValues };

      const coverage = present / records.length;
      const consolidation = present < 2 ? 1 : (present - distinctValues) / (present - 1);
      const diversity = 1 - [...counts.values()].reduce((sum, count) => sum + (count / present) ** 2, 0);
      return { id, score: coverage * consolidation * diversity, coverage, consolidation, diversity, distinctValues };
    })
    .sort((x, y) => y.score - x.score);
}

/** The field to group by until somebody chooses one: the best of the first ranking that has a useful one. */
export function chooseAutoAttribute(
  rankings: readonly (readonly { id: string; score: number }[])[],
  fieldIds: readonly string[],
): string {
  const best = rankings.map((ranking) => ranking[0]).find((entry) => entry && entry.score > 0);
  if (best) return best.id;
  return fieldIds.includes('source') ? 'source' : (fieldIds[0] ?? 'source');
}
