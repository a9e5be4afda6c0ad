/*
 * Runs presentTab over sample tabs with the real English texts, so a new wording in en.json can
 * fail a case just as a changed naming rule can. Each row holds a description, the fields of a
 * tab, and the name, chip and title expected.
 */
import { createInstance } from 'i18next';
import { expect, it } from 'vitest';
import en from '../../../shared/i18n/en.json' with { type: 'json' };
import type { WorkspaceTab } from '../../../shared/ipc-contracts/workspace.ts';
import { presentTab } from './tab-kinds.ts';

const i18n = createInstance({ lng: 'en', resources: { en: { translation: en } } });
// The texts must be ready before the first case asks for one.
await i18n.init();

/**
 * Adds the fields that the rows leave out. The cast is needed because the rows are loose records,
 * so the compiler doesn't check that their fields fit the kind.
 */
const shown = (tab: Record<string, unknown>) => {
  const { name, idChip, title } = presentTab({ id: 'x', openedAt: 0, ...tab } as WorkspaceTab, i18n.t);
  return [name, idChip, title];
};

// Chips follow shortId: e_12 gives 12, while b-7 has no "_", so indexOf gives -1 and the slice
// from 0 keeps it whole. A file's name loses folder and extension, but a list's name keeps what
// follows its dots.
it.each([
  ['a named entity', { kind: 'entity', entityId: 'e_12', name: 'Anna Berg' }, ['Anna Berg', '12', 'Anna Berg (e_12)']],
  [
    'a name that ends with the id',
    { kind: 'entity', entityId: 'e_12', name: 'Unit 12' },
    ['Unit 12', undefined, 'Unit 12 (e_12)'],
  ],
  ['an entity before its name is known', { kind: 'entity', entityId: 'e_12' }, ['e_12', undefined, 'e_12']],
  [
    'a dataset',
    { kind: 'batch', batchId: 'b-7', useCaseId: 'person', fileName: 'crm.csv' },
    ['crm.csv', 'b-7', 'crm.csv (b-7)'],
  ],
  ['a dataset without a file', { kind: 'batch', batchId: 'b-7', useCaseId: 'person' }, ['Batch Import', 'b-7', 'b-7']],
  [
    'a screening',
    { kind: 'batch-search', fileName: '/in/watch_list.csv' },
    ['Watch List Screening', undefined, '/in/watch_list.csv'],
  ],
  [
    'a screening of a list',
    { kind: 'batch-search', fileName: 'guests 24.12.', listId: 'l-1' },
    ['Guests 24.12. Screening', undefined, 'guests 24.12.'],
  ],
  ['a search', { kind: 'explore', params: { address: { city: 'Kiel' } }, label: 'Kiel' }, ['Kiel', undefined, 'Kiel']],
  ['an empty search', { kind: 'explore' }, ['Search', undefined, 'Search or Explore Entities']],
  [
    'a comparison',
    { kind: 'compare', leftId: 'e_1', rightId: 'e_2', leftName: 'Anna anna@example.org' },
    ['Anna vs 2', undefined, 'Comparing Anna anna@example.org with e_2'],
  ],
])('%s', (_case, tab, expected) => {
  expect(shown(tab)).toEqual(expected);
});
