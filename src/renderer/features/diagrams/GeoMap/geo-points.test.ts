/*
 * Checks how coordinate fields are found, how records are grouped by spot and how a group is
 * fanned out.
 */
import { expect, it } from 'vitest';
import { getUseCaseConfig, type SchemaConfig } from '../../../../shared/use-cases.ts';
import { coordinateFields, fanPlace, locateRecords } from './geo-points.ts';

const person = getUseCaseConfig('person');
/**
 * The coordinates are of unknown type so that texts can be passed as well as numbers.
 */
const at = (id: string, lat: unknown, lng: unknown) => ({ id, source: '', address: { lat, lng } });

it('finds the fields that hold coordinates', () => {
  const fields = ['site.Latitude', 'site.lon', 'lat'].map((id) => ({ id, label: id, type: 'number' }) as const);
  const config: SchemaConfig = { ...person, id: 'custom', fields };
  // The plain lat would fit too, but the first match wins. In the next case a lat of type text
  // does not count, so the default paths are returned.
  expect(coordinateFields(config)).toEqual({ lat: 'site.Latitude', lng: 'site.lon' });
  expect(coordinateFields({ fields: [{ id: 'lat', label: '', type: 'text' }] })).toEqual({
    lat: 'address.lat',
    lng: 'address.lng',
  });
});

it('puts records within a metre on one pin, and leaves out what lies nowhere', () => {
  const records = [
    at('a', 48.100001, 11),
    at('b', '91', 11),
    at('c', 48, -180.5),
    at('d', '', 11),
    at('e', 'north', 11),
    at('f', '48.1abc', 11.000004),
    at('g', 0, 0),
  ];
  // Here b and c are out of range, d and e give NaN, and f is read as 48.1. Rounded to five
  // decimals, a and f share the key 48.10000,11.00000, and the pin keeps the place of a.
  const groups = locateRecords(records, person).map(({ lat, lng, records }) => [lat, lng, records.map(({ id }) => id)]);
  expect(groups).toEqual([
    [48.100001, 11, ['a', 'f']],
    [0, 0, ['g']],
  ]);
});

it('fans out from due east on', () => {
  const first = fanPlace({ lat: 60, lng: 10 }, 0);
  // The first radius is 0.00018 degrees. At latitude 60 the cosine is 0.5, so the longitude moves
  // by 0.00036.
  expect([first.lat, first.lng]).toEqual([60, expect.closeTo(10.00036, 6)]);
  expect(fanPlace({ lat: 90, lng: 0 }, 0).lng).toBeLessThan(4e12); // a pole has no east
});
