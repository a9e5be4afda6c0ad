/*
 * Turns located groups into the GeoJSON that the map draws: a pin for each group, and lines and
 * points for the one that is fanned out. The key and recordId put on the points let a pointed pin
 * be traced back to its records.
 */
import type { Feature, FeatureCollection } from 'geojson';
import type { Record as EntityRecord } from '../../../../shared/record-fields.ts';
import { fanPlace, type LocatedGroup, type Place } from './geo-points.ts';
import { CLUSTER_COLOR, LEAVES, LEGS, type MapMarks } from './map-style.ts';

/** Pins for all groups, and the records of the one that is fanned out round its own. */
export function mapMarks(
  groups: readonly LocatedGroup[],
  fannedOut: string | null,
  colorOf: (record: EntityRecord) => string,
): MapMarks {
  const pins = groups.map((group) => {
    // A group must hold at least one record, which the assertions below rely on.
    const [record, ...others] = group.records;
    const isLone = others.length === 0;
    return pointFeature(group, {
      key: group.key,
      size: group.records.length,
      color: isLone ? colorOf(record!) : CLUSTER_COLOR,
      ...(isLone && { recordId: record!.id }),
    });
  });
  // Without a match, or for a group of one, this is undefined. Then leaves is empty and so are
  // both fan collections, so fan! is only reached where there is a fan.
  const fan = groups.find(({ key, records }) => key === fannedOut && records.length > 1);
  const leaves = (fan?.records ?? []).map((record, at) => ({ record, place: fanPlace(fan!, at) }));
  return {
    records: collection(pins),
    [LEGS]: collection(
      leaves.map(({ place }) => ({
        type: 'Feature',
        properties: {},
        geometry: { type: 'LineString', coordinates: [position(fan!), position(place)] },
      })),
    ),
    [LEAVES]: collection(
      leaves.map(({ record, place }) =>
        pointFeature(place, { key: fan!.key, recordId: record.id, color: colorOf(record) }),
      ),
    ),
  };
}

/**
 * GeoJSON puts the longitude first.
 */
const position = ({ lng, lat }: Place) => [lng, lat];
const collection = (features: Feature[]): FeatureCollection => ({
  type: 'FeatureCollection',
  features,
});
const pointFeature = (place: Place, properties: object): Feature => ({
  type: 'Feature',
  properties: { ...properties },
  geometry: { type: 'Point', coordinates: position(place) },
});
