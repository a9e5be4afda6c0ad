import type { FoundEntity } from '../../../shared/entity-engine.ts';
import { deriveEntityRow, type EntityRow } from '../../../shared/entity-rows.ts';
import {
  type AttributeValueSets,
  collectFieldValueSets,
  searchStripFields,
  sharedAttributeIds,
} from '../../../shared/related-entities.ts';
import type { SchemaConfig } from '../../../shared/use-cases.ts';
import { type HitSummary, summarizeHits } from '../../../shared/vandrel-adapters.ts';

export interface ResultRow extends EntityRow {
  id: string;
  size: number;
  score: number | undefined;
  /** The fields in which some record holds the value that was searched for. */
  shared: ReadonlySet<string>;
  hits: HitSummary | null;
}

/** The values that a search asks for; without parameters it asks for none. */
export function searchedValues(params: object | null | undefined, config: SchemaConfig): AttributeValueSets {
  return collectFieldValueSets(params ? [params] : [], searchStripFields(config));
}

export function resultRow(entity: FoundEntity, searched: AttributeValueSets, config: SchemaConfig): ResultRow {
  const { id, records, hitScore, hits } = entity;
  return {
    ...deriveEntityRow(entity, config),
    id,
    size: records.length,
    score: hitScore ?? undefined,
    shared: new Set(sharedAttributeIds(searched, records, searchStripFields(config))),
    hits: summarizeHits(hits, records.length),
  };
}
