/*
 * Checks how related entities become table rows and menu choices: which fields agree, which
 * letters their sources get and in which order they are offered. The cases share the person schema
 * and call the functions directly, without rendering anything.
 */
import { expect, it } from 'vitest';
import { comparisonBasis } from '../../../../shared/related-entities.ts';
import { annaCrm, annaShop } from '../../../../shared/test-records.ts';
import { getUseCaseConfig } from '../../../../shared/use-cases.ts';
import { relatedEntityChoices, relatedRow, sourceComposition, sourceLetters } from './related-rows.ts';

const person = getUseCaseConfig('person');

it('finds equal values whatever their case and blanks, and none where this entity has none', () => {
  // An emptied phone takes that field out of the basis itself, so it can't count as shared
  // whatever the other entity holds.
  const basis = comparisonBasis([{ ...annaCrm, email: ' ANNA@berg.example ', phone: '' }], person);
  const { shared, size, name } = relatedRow({ id: 'e2', records: [annaShop] }, basis, person);
  expect([...shared]).toEqual(['firstName', 'lastName', 'email']);
  expect(basis.fields.map(({ id }) => id)).not.toContain('phone');
  expect({ size, name: name.slice(0, 9) }).toEqual({ size: 1, name: 'Anna Berg' });
});

it('gives all rows of a table the same letters for their sources, AA after Z', () => {
  const web = { sources: new Map([['web', 2]]) };
  // Names are sorted across all rows before they get letters: crm is A, erp is B and web is C,
  // although web came first.
  const letters = sourceLetters([
    web,
    {
      sources: new Map([
        ['erp', 1],
        ['crm', 1],
      ]),
    },
  ]);
  expect(sourceComposition(web, letters)).toEqual([{ letter: 'C', slot: 'A', count: 2, title: 'web' }]);

  // The padding makes alphabetical order equal to numeric order. Index 26 gives "A" for the
  // remainder 0, with the letter at 26 / 26 - 1 = 0 before it: "AA".
  const many = new Map(Array.from({ length: 28 }, (_, i) => [`source ${String(i).padStart(2, '0')}`, 1]));
  const manyLetters = [...sourceLetters([{ sources: many }]).values()];
  expect([manyLetters[25], manyLetters[26], manyLetters[27]]).toEqual(['Z', 'AA', 'AB']);
  expect(sourceComposition({ sources: many }, sourceLetters([{ sources: many }])).at(-1)?.letter).toBe('AB');
});

it('lists the most similar entity first, and keeps the order of the search among equals', () => {
  const other = { id: 'x', source: 'crm', firstName: 'Ben', lastName: 'Berg' };
  const found = [
    { id: 'few', records: [other] },
    { id: 'few too', records: [{ ...other, id: 'y' }] },
    { id: 'most', records: [annaShop] },
  ];
  expect(relatedEntityChoices({ records: [annaCrm] }, found, person).map(({ id }) => id)).toEqual([
    'most',
    'few',
    'few too',
  ]);
});
