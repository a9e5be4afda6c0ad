/*
 * Turns a row and one entity that it hit into the data of a side-by-side view. The ids of the
 * matched records come from the hit at once, the records themselves from a lookup, so there is no
 * comparison until a record has arrived. Picking a record only sets an id: the lookup, the record
 * and the comparison are derived from it on the next render.
 */
import { useMemo, useState } from 'react';
import type { BatchSearchHit, BatchSearchRow } from '../../../../shared/batch-search.ts';
import type { ColumnMapping } from '../../../../shared/ipc-contracts/common.ts';
import { searchStripFields, sharedAttributeIds } from '../../../../shared/related-entities.ts';
import { mapRowToRecord } from '../../../../shared/row-record.ts';
import { buildScreenComparison } from '../../../../shared/screen-compare.ts';
import type { SchemaConfig } from '../../../../shared/use-cases.ts';
import { useEarlierEntityLookup } from '../../../connection/use-entity-lookup.ts';
import { searchedValues } from '../../lookup/result-rows.ts';
import { matchedRecordIds } from './row-comparison.ts';

export interface ComparedRow {
  row: BatchSearchRow;
  /** The entity whose records it is compared with. */
  hit: BatchSearchHit;
  config: SchemaConfig;
  columnMapping: ColumnMapping;
  /** The fields that each rule compares. */
  ruleFields: Readonly<Record<string, readonly string[]>>;
}

/** Names first, as everywhere: a run lists the fields by their ids. */
function inSchemaOrder(ruleFields: ComparedRow['ruleFields'], { fields }: SchemaConfig): ComparedRow['ruleFields'] {
  const places = new Map(fields.map(({ id }, place) => [id, place]));
  // A field that the schema lacks is placed behind the last known one. The sort is stable, so such
  // fields keep their order: with a schema of a, b the ids [y, b, x, a] become [a, b, y, x].
  const placeOf = (id: string) => places.get(id) ?? fields.length;
  return Object.fromEntries(
    Object.entries(ruleFields).map(([rule, ids]) => [rule, ids.toSorted((a, b) => placeOf(a) - placeOf(b))]),
  );
}

/** Lines a row up with one record of an entity that it hit: the best match, until another one is picked. */
export function useRowComparison({ row, hit, config, columnMapping, ruleFields }: ComparedRow) {
  const { input } = row;
  const [pickedId, setPickedId] = useState<string>();
  const matchedIds = useMemo(() => matchedRecordIds(hit), [hit]);
  // Undefined when nothing was picked and the hit lists no records.
  const recordId = pickedId ?? matchedIds[0];
  const { entity, fetching } = useEarlierEntityLookup(hit.entityId, recordId);

  const records = useMemo(() => new Map(entity?.records.map((record) => [record.id, record])), [entity]);
  // An id that the entity doesn't have, or no id, leads to its first record; before the entity is
  // there, the result is undefined.
  const record = (recordId === undefined ? undefined : records.get(recordId)) ?? entity?.records[0];
  const comparison = useMemo(() => {
    if (!record) return undefined;
    // The rules that found this very record come first; the rules of the whole hit stand in when
    // none are listed for it.
    const rulesOfRecord = recordId === undefined ? undefined : hit.hitsByRecord?.[recordId];
    const rulesFired = rulesOfRecord ?? hit.rulesFired ?? [];
    return buildScreenComparison({
      input,
      columnMapping,
      record,
      config,
      rulesFired,
      ruleFields: inSchemaOrder(ruleFields, config),
    });
  }, [input, columnMapping, record, recordId, hit, config, ruleFields]);

  /** How many attributes of each matched record are those of the row. */
  const equalAttributes = useMemo(() => {
    const searched = searchedValues(mapRowToRecord(input, columnMapping), config);
    const fields = searchStripFields(config);
    return new Map(
      matchedIds.map((id) => {
        // A record that isn't loaded counts as 0, so each matched id has an entry.
        const matched = records.get(id);
        return [id, matched ? sharedAttributeIds(searched, [matched], fields).length : 0];
      }),
    );
  }, [input, columnMapping, config, matchedIds, records]);

  // A comparison counts as ready even while a lookup is going on; `unavailable` means that nothing
  // is being fetched and there is no record.
  return {
    state: comparison ? ('ready' as const) : fetching ? ('loading' as const) : ('unavailable' as const),
    comparison,
    records,
    matchedIds,
    recordId,
    equalAttributes,
    pickRecord: setPickedId,
  };
}
