/** Per batch, how many of its records each entity holds. */
export type OverlapIndex = { readonly [batchId: string]: { readonly [entityId: string]: number } };

export interface DatasetEntity {
  id: string;
  /** The batches in which the entity has records. */
  batchIds: string[];
  recordCount: number;
  recordsByBatch: { [batchId: string]: number };
}

/** The overlap of an external instance, whose datasets are the sources of its records: only counts are known. */
interface SourceOverlap {
  /** How many entities have records from exactly these sources. */
  readonly combos: readonly { readonly sources: readonly string[]; readonly count: number }[];
  /** How many entities have any record from a source. */
  readonly sourceSizes: { readonly [source: string]: number };
}

export interface UpsetIntersection {
  key: string;
  /** The datasets (batch ids or source names) in which its entities have records, and no others. */
  batchIds: string[];
  count: number;
}

export interface UpsetModel {
  /** The largest first. */
  intersections: UpsetIntersection[];
  setSizes: ReadonlyMap<string, number>;
  /** Empty where only counts are known. */
  entitiesByKey: ReadonlyMap<string, readonly DatasetEntity[]>;
}

export const SLOT_LETTERS = ['A', 'B', 'C'] as const;

export interface VennSlot {
  letter: (typeof SLOT_LETTERS)[number];
  batchId: string;
}

export interface VennRegion {
  /** The letters of the slots in which its entities have records, and of no others: "AB". */
  key: string;
  letters: string[];
  count: number;
}

export interface VennModel {
  slots: VennSlot[];
  regions: VennRegion[];
  /** Empty where only counts are known. */
  entitiesByRegion: ReadonlyMap<string, readonly DatasetEntity[]>;
}

/** The entities that have records in the batches, in the order in which the batches name them. */
export function buildEntityMap(batches: readonly { id: string }[], index: OverlapIndex): Map<string, DatasetEntity> {
  const entities = new Map<string, DatasetEntity>();
  for (const { id: batchId } of batches) {
    const counts = index[batchId] ?? {};
    for (const id of Object.keys(counts)) {
      const count = counts[id]!;
      let entity = entities.get(id);
      if (!entity) {
        entity = { id, batchIds: [], recordCount: 0, recordsByBatch: {} };
        entities.set(id, entity);
      }
      if (!entity.batchIds.includes(batchId)) entity.batchIds.push(batchId);
      entity.recordsByBatch[batchId] = (entity.recordsByBatch[batchId] ?? 0) + count;
      entity.recordCount += count;
    }
  }
  return entities;
}

export function buildUpsetModel(
  entityMap: ReadonlyMap<string, DatasetEntity>,
  batches: readonly { id: string }[],
): UpsetModel {
  const setSizes = new Map(batches.map((batch) => [batch.id, 0]));
  const membersOf = (entity: DatasetEntity) => entity.batchIds.filter((batchId) => setSizes.has(batchId));
  const entitiesByKey = Map.groupBy(entityMap.values(), (entity) => intersectionKey(membersOf(entity)));
  entitiesByKey.delete('');
  const intersections = intersectionsOf(
    Array.from(entitiesByKey.values(), (entities) => ({ sources: membersOf(entities[0]!), count: entities.length })),
  );
  for (const { batchIds, count } of intersections) {
    for (const batchId of batchIds) setSizes.set(batchId, setSizes.get(batchId)! + count);
  }
  return { intersections, setSizes, entitiesByKey };
}

export function buildUpsetModelFromCombos({ combos, sourceSizes }: SourceOverlap): UpsetModel {
  return {
    intersections: intersectionsOf(combos),
    setSizes: new Map(Object.entries(sourceSizes)),
    entitiesByKey: new Map(),
  };
}

function intersectionsOf(combos: SourceOverlap['combos']): UpsetIntersection[] {
  const byKey = new Map<string, UpsetIntersection>();
  for (const { sources, count } of combos) {
    if (sources.length === 0) continue;
    const key = intersectionKey(sources);
    byKey.set(key, { key, batchIds: [...sources].sort(), count: (byKey.get(key)?.count ?? 0) + count });
  }
  return [...byKey.values()].sort((a, b) => b.count - a.count);
}

/** Source names are free text: "CRM|EU" must not be taken for the two sources "CRM" and "EU". */
function intersectionKey(datasets: readonly string[]): string {
  return datasets
    .map((dataset) => dataset.replace(/[\\|]/g, '\\$&'))
    .sort()
    .join('|');
}

/** The regions of a Venn diagram of up to three slots, the single slots first. */
export function regionKeys(slotCount: number): string[] {
  const letters: readonly string[] = SLOT_LETTERS.slice(0, slotCount);
  return ['A', 'B', 'C', 'AB', 'AC', 'BC', 'ABC'].filter((key) => [...key].every((letter) => letters.includes(letter)));
}

export function buildVennModel(
  entityMap: ReadonlyMap<string, DatasetEntity>,
  slotBatchIds: readonly string[],
): VennModel {
  const slots = slotsOf(slotBatchIds);
  const entitiesByRegion = Map.groupBy(entityMap.values(), (entity) => regionOf(slots, entity.batchIds));
  entitiesByRegion.delete('');
  return { slots, regions: regionsOf(slots, (key) => entitiesByRegion.get(key)?.length ?? 0), entitiesByRegion };
}

export function buildVennModelFromCombos({ combos }: SourceOverlap, slotSources: readonly string[]): VennModel {
  const slots = slotsOf(slotSources);
  const countOf = (key: string) =>
    combos.reduce((sum, { sources, count }) => (regionOf(slots, sources) === key ? sum + count : sum), 0);
  return { slots, regions: regionsOf(slots, countOf), entitiesByRegion: new Map() };
}

function slotsOf(datasets: readonly string[]): VennSlot[] {
  return datasets.slice(0, SLOT_LETTERS.length).map((batchId, place) => ({ letter: SLOT_LETTERS[place]!, batchId }));
}

/** The key of the region made of exactly the slots that are among the datasets; "" outside of all. */
function regionOf(slots: readonly VennSlot[], datasets: readonly string[]): string {
  return slots.map(({ letter, batchId }) => (datasets.includes(batchId) ? letter : '')).join('');
}

function regionsOf(slots: readonly VennSlot[], countOf: (key: string) => number): VennRegion[] {
  return regionKeys(slots.length).map((key) => ({ key, letters: [...key], count: countOf(key) }));
}

/** The sources of an external instance, those with the most entities first. */
export function sourcesBySize({ sourceSizes }: Pick<SourceOverlap, 'sourceSizes'>): string[] {
  return Object.entries(sourceSizes)
    .sort(([a, sizeA], [b, sizeB]) => sizeB - sizeA || (a < b ? -1 : 1))
    .map(([source]) => source);
}
