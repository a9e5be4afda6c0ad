/*
 * Checks the short rule codes, the reading of typed filter values, and the toggling of status and
 * entity filters. The rules set up at the top are shared by the first two tests.
 */
import { t } from 'i18next';
import { expect, it } from 'vitest';
import type { FilterChip } from '../../../shared/column-profile.ts';
import { startTranslations } from '../../lib/i18n.ts';
import { withEntityPicked, withStatusPicked } from './quick-filters.ts';
import { normalizeChip } from './result-columns.tsx';
import { runRuleCodes } from './run-rule-codes.ts';

// Typed values are compared with translated labels, so the English texts must be loaded before a
// test runs.
await startTranslations('en');
const rule = (id: string, rows: number) => ({ id, rows, hits: rows, alone: 0 });
/**
 * Rules a and b tie at 2 rows, which shows that the id decides between equals: a becomes R2 and b
 * becomes R3. Only a has a description.
 */
const rules = {
  codes: runRuleCodes([rule('b', 2), rule('c', 9), rule('a', 2)]),
  descriptions: new Map([['a', 'Same name']]),
};

it('calls the rules of a run R1, R2 and so on, those of the most rows first', () => {
  expect([...rules.codes]).toEqual([
    ['c', 'R1'],
    ['a', 'R2'],
    ['b', 'R3'],
  ]);
});

// "R9" and "Rows Removed" name nothing and stay as typed. "input.status" is a column of the file,
// so its "No Hit" is not turned into a code.
it.each([
  ['status', ['no hit', 'MATCHED', 'lost'], ['no-hit', 'matched', 'lost']],
  ['rules', ['r2', 'R2 same name', 'B', 'R9'], ['a', 'a', 'b', 'R9']],
  ['change', ['new match', 'Unchanged', 'Rows Removed'], ['new-match', 'unchanged', 'Rows Removed']],
  ['input.status', ['No Hit'], ['No Hit']],
])('reads what is typed for %s', (field, typed, codes) => {
  const chip: FilterChip = { id: '', field, op: '=', values: typed };
  expect(normalizeChip(chip, rules, t).values).toEqual(codes);
});

it('picks a status or an entity, and lets it go at the second click', () => {
  const filters = (chips: readonly FilterChip[]) => chips.map(({ field, op, values }) => `${field}${op}${values}`);
  const matched = withStatusPicked([], 'matched');
  expect(filters(withStatusPicked(matched, 'error'))).toEqual(['status=error']);
  expect(withStatusPicked(matched, 'matched')).toEqual([]);

  // Picking e1 drops this filter. In the last step both are on, and letting e1 go leaves this one
  // in place.
  const several: FilterChip = { id: '', field: 'entities', op: '>=', values: ['2'], match: 'num' };
  const entity = withEntityPicked([...matched, several], 'e1');
  expect(filters(entity)).toEqual(['status=matched', 'entity=e1']);
  expect(filters(withEntityPicked([...entity, several], 'e1'))).toEqual(['status=matched', 'entities>=2']);
});
