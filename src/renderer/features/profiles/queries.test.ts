/*
 * Runs syncAttached against a real query cache that holds one list and one metrics answer. Each
 * case checks what the list holds afterwards, whether it is marked to be read again, and whether
 * the metrics of the attached instance stay. A fresh client for each case keeps their caches
 * apart.
 */
import { QueryClient } from '@tanstack/react-query';
import { expect, it } from 'vitest';
import { syncAttached } from './queries.ts';

const own = { id: 'abcdefgh', name: 'Own', state: 'READY', apiUrl: '' };
const both = { ...own, id: 'bothboth', name: 'Both', alsoAttached: true };
const attached = { ...own, id: 'hgfedcba', name: 'Attached', attached: true };
/**
 * syncAttached finds lists by the start of their key, and metrics by its last part, the instance
 * id.
 */
const LIST = ['saas', 'instances', 'ida', true, 'bothboth,hgfedcba'];
const METRICS = ['saas', 'instance-metrics', 'ida', 'hgfedcba'];

it.each([
  [
    'stay when nothing was attached or detached',
    ['bothboth', 'hgfedcba'],
    { list: [own, both, attached], isRead: false },
  ],
  ['lose a detached instance at once', ['bothboth'], { list: [own, both], isRead: true }],
  [
    'are read again for an attached one',
    ['bothboth', 'hgfedcba', 'newnewne'],
    { list: [own, both, attached], isRead: true },
  ],
  [
    'keep the account’s own instance when it is detached',
    ['hgfedcba'],
    { list: [own, { ...both, alsoAttached: false }, attached], isRead: true },
  ],
])('cached lists %s', (_case, attachedIds, { list, isRead }) => {
  const queryClient = new QueryClient();
  queryClient.setQueryData(LIST, [own, both, attached]);
  queryClient.setQueryData(METRICS, { records: 1, entities: 1 });
  syncAttached(queryClient, new Set(attachedIds));
  expect(queryClient.getQueryData(LIST)).toEqual(list);
  // Data that was just set isn't invalidated, so true can only come from syncAttached.
  expect(queryClient.getQueryState(LIST)?.isInvalidated).toBe(isRead);
  expect(queryClient.getQueryData(METRICS) !== undefined).toBe(list.includes(attached));
});
