/*
 * Checks the marks drawn for groups of records, the address line of the popup, and the order and
 * length of the legend.
 */
import { expect, it } from 'vitest';
import { getUseCaseConfig } from '../../../../shared/use-cases.ts';
import { addressLine } from './MapPopup.tsx';
import { pinLegend } from './map-colors.ts';
import { mapMarks } from './map-marks.ts';

const record = (id: string, source = 'crm') => ({ id, source });
const groups = [
  { key: 'home', lat: 50, lng: 10, records: [record('a'), record('b'), record('c')] },
  { key: 'work', lat: 51, lng: 11, records: [record('d')] },
];
/**
 * The colour names its record, which shows whose colour a pin took.
 */
const marksOf = (fannedOut: string | null) => mapMarks(groups, fannedOut, ({ id }) => `color of ${id}`);

it('draws a pin for each spot, with the colour of its only record', () => {
  // Splits off the pins, so that fan holds the legs and the leaves, both empty while nothing is
  // fanned out.
  const { records, ...fan } = marksOf(null);
  expect(records.features.map(({ properties }) => properties)).toEqual([
    { key: 'home', size: 3, color: '#475569' },
    { key: 'work', size: 1, color: 'color of d', recordId: 'd' },
  ]);
  expect(Object.values(fan).flatMap(({ features }) => features)).toEqual([]);
});

it('fans out the records of one spot, where it has several and is still there', () => {
  const marks = marksOf('home');
  expect(marks['spider-leaves'].features.map(({ properties }) => properties?.recordId)).toEqual(['a', 'b', 'c']);
  expect(marks['spider-legs'].features).toHaveLength(3);
  // The first has a single record and the second matches no group, so neither opens a fan.
  for (const key of ['work', 'gone']) expect(marksOf(key)['spider-leaves'].features).toEqual([]);
});

it('writes the address without what is missing', () => {
  const person = getUseCaseConfig('person');
  const line = (address: object) => addressLine({ ...record('a'), address }, person);
  const whole = { street: 'Hafenkoppel', houseNumber: '3', postalCode: '24937', city: 'Flensburg', country: 'DE' };
  expect(line(whole)).toBe('Hafenkoppel 3, 24937 Flensburg, DE');
  // The empty street and city parts must not leave commas in front of the country.
  expect(line({ country: 'DE' })).toBe('DE');
  expect(line({})).toBe('');
});

it('lists the most frequent values first, twelve at most', () => {
  // Gives the sources s0 to s13, each of them once.
  const many = Array.from({ length: 14 }, (_, at) => record(`${at}`, `s${at}`));
  // Now s5 and the empty source both occur twice, and s5 was met first; s0 leads the values that
  // occur once. The 15 different values are cut to 12.
  const legend = pinLegend(
    [...many, record('x', 's5'), record('y', ''), record('z', '')],
    'source',
    getUseCaseConfig('person'),
  );
  expect(legend.map(({ label }) => label).slice(0, 3)).toEqual(['s5', '—', 's0']);
  expect(legend).toHaveLength(12);
});
