import { type Record as EntityRecord, getFieldValue } from '../../../../shared/record-fields.ts';
import type { SchemaConfig } from '../../../../shared/use-cases.ts';

export interface Place {
  lat: number;
  lng: number;
}

/** The records at one spot, which lies where the first of them does. */
export interface LocatedGroup extends Place {
  key: string;
  records: EntityRecord[];
}

const LATITUDES = ['lat', 'latitude'];
const LONGITUDES = ['lng', 'lon', 'long', 'longitude'];

/** Schemas of other instances name their coordinates as they like. */
export function coordinateFields({ fields }: Pick<SchemaConfig, 'fields'>): { lat: string; lng: string } {
  const fieldNamed = (names: readonly string[]) =>
    fields.find(({ id, type }) => type === 'number' && names.includes(id.split('.').at(-1)!.toLowerCase()))?.id;
  return { lat: fieldNamed(LATITUDES) ?? 'address.lat', lng: fieldNamed(LONGITUDES) ?? 'address.lng' };
}

/** About a metre: records closer than that share a pin. */
const SPOT_DECIMALS = 5;

/** Leaves out the records without coordinates that can be on earth. */
export function locateRecords(records: readonly EntityRecord[], config: SchemaConfig): LocatedGroup[] {
  const fields = coordinateFields(config);
  const groups = new Map<string, LocatedGroup>();
  for (const record of records) {
    const lat = Number.parseFloat(getFieldValue(record, fields.lat));
    const lng = Number.parseFloat(getFieldValue(record, fields.lng));
    if (!(Math.abs(lat) <= 90 && Math.abs(lng) <= 180)) continue;
    const key = `${lat.toFixed(SPOT_DECIMALS)},${lng.toFixed(SPOT_DECIMALS)}`;
    const known = groups.get(key);
    if (known) known.records.push(record);
    else groups.set(key, { key, lat, lng, records: [record] });
  }
  return [...groups.values()];
}

const FAN = { radius: 0.00018, growth: 0.00009 };
const GOLDEN_ANGLE = 2.399963229728653;

/** Where the record at this place of a group lies when the group fans out: a spiral, round on screen at any latitude. */
export function fanPlace({ lat, lng }: Place, at: number): Place {
  const angle = at * GOLDEN_ANGLE;
  const radius = FAN.radius + FAN.growth * Math.sqrt(at);
  const squeeze = Math.cos((lat * Math.PI) / 180) || 1;
  return { lat: lat + radius * Math.sin(angle), lng: lng + (radius * Math.cos(angle)) / squeeze };
}
