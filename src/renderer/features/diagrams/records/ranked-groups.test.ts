/*
 * Checks the order, colours and positions that rankedGroups and recordBlocks give to groups of
 * records.
 */
import { expect, it } from 'vitest';
import { NO_VALUE, type RecordGroup } from '../../../lib/entity-graph.ts';
import { rankedGroups, recordBlocks } from './ranked-groups.ts';

const group = (id: string, ...ids: string[]): RecordGroup => ({
  id,
  label: id.toUpperCase(),
  records: ids.map((record) => ({ id: record, source: id })),
});

// C leads with two records; A and B have one each and change places. The group without a value
// comes last and grey, though it is the largest. `end` is the position of a block's last record,
// so A spans 2 to 2.
it('ranks and colours groups by size, those without a value last, and lines up their records', () => {
  const groups = [group('b', '4'), group('a', '3'), group(NO_VALUE, '9', '8', '7'), group('c', '6', '5')];
  const { records, blocks } = recordBlocks(rankedGroups(groups, '(unknown)'));
  expect(blocks.map(({ label, color, start, end }) => [label, color, start, end])).toEqual([
    ['C', '#e5302c', 0, 1],
    ['A', '#2563eb', 2, 2],
    ['B', '#16a34a', 3, 3],
    ['(unknown)', '#94a3b8', 4, 6],
  ]);
  // Within a block the records are sorted too: C was given as 6, 5.
  expect(records.map(({ id }) => id).join('')).toBe('5634789');
});

it('gives the eighth group the first colour again', () => {
  const groups = rankedGroups(
    [...'abcdefgh'].map((id) => group(id, id)),
    '',
  );
  expect(groups[7]!.color).toBe(groups[0]!.color);
});
