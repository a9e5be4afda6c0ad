/*
 * Checks that ListedRows asks for each entity once although two reads overlap, and that a failed
 * read marks its own row without stopping the others.
 */
import { expect, it, vi } from 'vitest';
import { getUseCaseConfig } from '../../../../shared/use-cases.ts';
import { ListedRows } from './listed-rows.ts';

const listed = (entityId: string) => ({ entityId, size: 1 });

it('reads each entity once, and draws only its row anew', async () => {
  const read = vi.fn(async (id: string) => {
    if (id === 'broken') throw new Error('too busy');
    return { id, records: [{ id: 'r', source: 'crm', lastName: 'Lund' }], edges: [] };
  });
  // Keeps the expected error of 'broken' out of the output and counts it.
  const logged = vi.spyOn(console, 'error').mockImplementation(() => {});
  const rows = new ListedRows(read, getUseCaseConfig('person'));
  const { signal } = new AbortController();
  const waiting = rows.rowOf(listed('waiting'));
  // Not awaited yet: 'a' is already marked as asked when the next call names it again, so that
  // call adds only 'b'.
  const reading = rows.read(['a', 'broken'].map(listed), () => {}, signal);
  await rows.read(['a', 'b'].map(listed), () => {}, signal);
  await reading;

  expect(read.mock.calls.map(([id]) => id)).toEqual(['a', 'broken', 'b']);
  expect(rows.rowOf(listed('a')).facts?.name).toBe('Lund');
  expect(rows.rowOf(listed('broken'))).toMatchObject({ facts: undefined, isUnreadable: true });
  // The same object, as no read has touched this row.
  expect(rows.rowOf(listed('waiting'))).toBe(waiting);
  expect(logged).toHaveBeenCalledOnce();
  logged.mockRestore();
});
