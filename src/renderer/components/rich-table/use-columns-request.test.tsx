// @vitest-environment jsdom
import { renderHook } from '@testing-library/react';
import { expect, it, vi } from 'vitest';
import { columnsController } from '../../lib/steering/table-controllers.ts';
import { useColumnsRequest } from './use-columns-request.ts';

// Keys must match in full, so `firstName` alone is unknown here, and the empty list names nothing.
// The third request has one known key and arrives whole, with the unknown key still in it.
it('passes over a list of which the table has no column', () => {
  const apply = vi.fn();
  renderHook(() => useColumnsRequest('search-results', ['entity', 'golden.firstName'], apply));
  const requests = [['firstName'], [], ['firstName', 'golden.firstName'], null];
  for (const request of requests) columnsController.request('search-results', request);
  expect(apply.mock.calls.flat()).toEqual([['firstName', 'golden.firstName'], null]);
});
