// @vitest-environment jsdom
import { act, cleanup, renderHook } from '@testing-library/react';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import type { SearchParams } from '../../../shared/entity-engine.ts';
import type { AiOutcome, FieldAssignmentRequest, FieldAssignmentResult } from '../../../shared/ipc-contracts/ai.ts';
import type { SchemaConfig } from '../../../shared/use-cases.ts';
import { Connections, connectInstance } from '../../connection/test-connection.tsx';
import { useTextSearch } from './use-text-search.ts';

// The assistant of these tests answers when it is told to. Beside chips no text is looked up as an id.

const asked: { request: FieldAssignmentRequest; answer: (outcome: AiOutcome<FieldAssignmentResult>) => void }[] = [];
/**
 * Read at each getState call, but no change is ever announced here, so a test sets it before it
 * renders the hook.
 */
let available: boolean;
const cancel = vi.fn(async () => {});
const track = vi.fn(async (..._event: unknown[]) => {});

beforeEach(() => {
  asked.length = 0;
  available = true;
  connectInstance(
    { status: 'idle' },
    {},
    {
      analytics: { track },
      searchAssistant: {
        onChanged: () => () => {},
        getState: async () => ({ available }),
        // Parks the resolver beside its request: a test answers when and in which order it likes,
        // and the length of asked is the number of requests.
        assignFields: (_runId: string, request: FieldAssignmentRequest) =>
          new Promise((answer) => asked.push({ request, answer })),
        cancel,
      },
    },
  );
});
afterEach(() => {
  // Unmounting comes first, so that calls it makes to the mocks are cleared too.
  cleanup();
  vi.clearAllMocks();
});

/**
 * Beside a chip for port only name is left to ask for: afloat is a boolean, and note can't be
 * searched.
 */
const config: SchemaConfig = {
  id: 'custom',
  label: 'Ships',
  summaryFields: [],
  fields: [
    { id: 'name', label: 'Name', type: 'text' },
    { id: 'port', label: 'Port', type: 'text' },
    { id: 'afloat', label: 'Afloat', type: 'boolean' },
    { id: 'note', label: 'Note', type: 'text', searchable: false },
  ],
};

async function search(text: string, chipParams: SearchParams) {
  const hook = renderHook(
    (typed: string) => useTextSearch({ text: typed, chipParams, config, connection: 'external', isReady: true }),
    { wrapper: Connections, initialProps: text },
  );
  // Lets promises such as that of getState settle before the caller looks.
  await act(async () => {});
  return hook;
}

const answer = (...fields: string[]) => ({
  ok: true as const,
  result: { model: 'm', tokens: fields.map((field) => ({ field, confidence: null })) },
});

it('shows what was read of the text that stands there now, and asks once for each', async () => {
  const { result, rerender } = await search('Vega', { port: 'Kiel' });
  expect(result.current).toEqual({ stage: 'pending' });
  expect(asked[0]?.request.fields.map(({ id }) => id)).toEqual(['name']);

  rerender('Vega II');
  expect(cancel).toHaveBeenCalledTimes(1);
  // A late answer, to a text that no longer stands there: it must not show.
  await act(async () => asked[0]?.answer(answer('name')));
  expect(result.current).toEqual({ stage: 'pending' });
  // Both words go to name, so they are joined to 'Vega II' and count as one field.
  await act(async () => asked[1]?.answer(answer('name', 'name')));
  const read = { stage: 'read', params: { port: 'Kiel', name: 'Vega II' }, fieldCount: 1 };
  expect(result.current).toEqual(read);

  rerender('');
  expect(result.current).toEqual({ stage: 'idle' });
  // Holds the same two words, so the earlier answer serves and no third request is made.
  rerender(' Vega  II ');
  expect(result.current).toEqual(read);
  expect(asked).toHaveLength(2);
  // One event for all of it: 'Vega' never left the pending stage, and the return to 'Vega II'
  // isn't counted again.
  expect(track.mock.calls).toEqual([
    ['Text Search Run', { connection: 'external', tokens: 2, fields: 1, outcome: 'read' }],
  ]);
});

// The limit of 30 words is inclusive: 30 are sent and stay pending, as nobody answers; 31 fail
// before any request.
it.each([
  ['30 words', 'a '.repeat(30), { port: 'Kiel' }, 1, { stage: 'pending' }],
  [
    '31 words',
    'b '.repeat(31),
    { port: 'Kiel' },
    0,
    { stage: 'failed', code: 'too-large', detail: '31 words, at most 30 are read' },
  ],
  ['a word that is too long', 'c'.repeat(201), { port: 'Kiel' }, 0, { stage: 'failed', code: 'too-large' }],
  [
    'text beside a chip for every field',
    'd',
    { port: 'Kiel', name: 'Vega' },
    0,
    { stage: 'unread', reason: 'no-fields' },
  ],
  ['only commas', ',,', { port: 'Kiel' }, 0, { stage: 'unread', reason: 'no-fields' }],
])('asks for %s only what can be answered', async (_case, text, chips, requests, outcome) => {
  const { result } = await search(text, chips);
  expect(result.current).toMatchObject(outcome);
  expect(asked).toHaveLength(requests);
});

// In 'Port Port Said name Vega' the first Port names the field and the second begins its value,
// which replaces the chip's Kiel. A name with nothing behind it can be a value, as in 'name port'.
// Words before the first name, or a lone name, leave the text unread.
it.each([
  ['name vega ii', { port: 'Kiel', name: 'vega ii' }],
  ['Port Port Said name Vega', { port: 'Port Said', name: 'Vega' }],
  ['name port', { port: 'Kiel', name: 'port' }],
  ['vega name', undefined],
  ['name', undefined],
])('reads %j without an assistant only by the names of fields', async (text, params) => {
  available = false;
  const { result } = await search(text, { port: 'Kiel' });
  expect(result.current).toMatchObject(
    params ? { stage: 'read', params } : { stage: 'unread', reason: 'no-assistant' },
  );
});
