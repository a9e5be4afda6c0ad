import type { FoundEntity } from '../../../../shared/entity-engine.ts';
import { deriveEntityRow, type EntityRow } from '../../../../shared/entity-rows.ts';
import { getFieldValue, type Record } from '../../../../shared/record-fields.ts';
import { type ComparisonBasis, comparisonBasis, sharedAttributeIds } from '../../../../shared/related-entities.ts';
import type { SchemaConfig } from '../../../../shared/use-cases.ts';
import { type CompositionSegment, compositionOf } from '../../lookup/cells/composition.ts';

export interface RelatedRow extends EntityRow {
  id: string;
  size: number;
  /** The fields on which it agrees with the entity that it is related to. */
  shared: ReadonlySet<string>;
  /** How many of its records come from each source. */
  sources: ReadonlyMap<string, number>;
}

export function relatedRow(entity: FoundEntity, { values, fields }: ComparisonBasis, config: SchemaConfig): RelatedRow {
  const sources = new Map<string, number>();
  for (const record of entity.records) {
    const source = getFieldValue(record, 'source');
    if (source !== '') sources.set(source, (sources.get(source) ?? 0) + 1);
  }
  return {
    ...deriveEntityRow(entity, config),
    id: entity.id,
    size: entity.records.length,
    shared: new Set(sharedAttributeIds(values, entity.records, fields)),
    sources,
  };
}

/** One letter for each source of all rows: A to Z, then AA, AB and so on. */
export function sourceLetters(rows: readonly Pick<RelatedRow, 'sources'>[]): ReadonlyMap<string, string> {
  const names = [...new Set(rows.flatMap(({ sources }) => [...sources.keys()]))];
  return new Map(names.sort((a, b) => a.localeCompare(b)).map((name, at) => [name, letterAt(at)]));
}

function letterAt(position: number): string {
  const last = String.fromCharCode('A'.charCodeAt(0) + (position % 26));
  return position < 26 ? last : letterAt(Math.floor(position / 26) - 1) + last;
}

export function sourceComposition(
  { sources }: Pick<RelatedRow, 'sources'>,
  letters: ReadonlyMap<string, string>,
): CompositionSegment[] {
  return compositionOf([...sources].map(([title, count]) => ({ letter: letters.get(title) ?? '?', count, title })));
}

/** The related entities, the most similar first, as menus name them. */
export function relatedEntityChoices(
  { records }: { readonly records: readonly Record[] },
  related: readonly FoundEntity[],
  config: SchemaConfig,
): { id: string; name: string }[] {
  const basis = comparisonBasis(records, config);
  return related
    .map((entity) => relatedRow(entity, basis, config))
    .sort((a, b) => b.shared.size - a.shared.size)
    .map(({ id, name }) => ({ id, name }));
}
