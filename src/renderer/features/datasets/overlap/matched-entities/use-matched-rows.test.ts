// @vitest-environment jsdom
import { act, cleanup, renderHook } from '@testing-library/react';
import { afterEach, expect, it, vi } from 'vitest';
import type { DatasetEntity } from '../../../../../shared/dataset-overlap.ts';
import { getUseCaseConfig } from '../../../../../shared/use-cases.ts';
import { useMatchedRows } from './use-matched-rows.ts';

// Unmounting comes first, so the hook is gone before the bridge it reads from is taken away.
afterEach(() => {
  cleanup();
  vi.unstubAllGlobals();
});

// A search that ran among no entities ends with zero rows. Were that result kept once entities
// arrive, the table would deny any match while their records are still being read.
it('says of no filter that nothing matches before the entities are there', async () => {
  // Resolved by hand further down, which leaves time to look at the hook between the arrival of
  // the entity and that of its records.
  const loaded = Promise.withResolvers<object>();
  vi.stubGlobal('vandrel', { batches: { loadEntityRecords: () => loaded.promise } });
  const options = {
    profileId: 'p',
    config: getUseCaseConfig('person'),
    listKey: 'all',
    version: 0,
    query: { term: 'anna', column: 'size', dir: 'desc', added: [] } as const,
    count: 25,
  };
  const anna: DatasetEntity = { id: 'e1', recordCount: 1, batchIds: ['b'], recordsByBatch: { b: 1 } };
  // Only the entities change from render to render: config and query keep their identity, so
  // neither starts a new reader or search by itself.
  const { result, rerender } = renderHook((entities: DatasetEntity[]) => useMatchedRows({ ...options, entities }), {
    initialProps: [] as DatasetEntity[],
  });
  await vi.waitFor(() => expect(result.current.isLoading).toBe(false)); // among no entities, nothing is the answer

  rerender([anna]);
  // True at once, since the hook drops the empty result while it renders.
  expect(result.current.isLoading).toBe(true);
  await act(async () => loaded.resolve({ e1: [{ id: 'r1', source: 'crm', firstName: 'Anna' }] }));
  await vi.waitFor(() => expect(result.current).toMatchObject({ isLoading: false, total: 1 }));
});
