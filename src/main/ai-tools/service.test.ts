/*
 * Tests the tool service as a whole, from the stored key to the answer, with a keyring, a page and
 * an AI service that are all faked. The keyring's behaviour is a variable that a test swaps to
 * delay or refuse, and `published` collects what the page is sent. Each test starts with a good
 * key stored and with empty records.
 */
import { setTimeout as sleep } from 'node:timers/promises';
import { afterAll, beforeEach, expect, it, vi } from 'vitest';
import { AI_KEY, AiService } from '../../../test/ai-service.ts';
import type { FieldAssignmentRequest } from '../../shared/ipc-contracts/ai.ts';
import { broadcastTo } from '../broadcast.ts';
import { provideDesktop } from '../desktop.ts';
import { KeyringClosedError } from '../shell/credential-encryption.ts';
import type { Shell } from '../shell/shell.ts';

const service = await AiService.start();
afterAll(() => service.close());
vi.stubEnv('VANDREL_AI_SERVICE_URL', service.url);
const { assignFields, cancelRun, clearToolApiKey, getToolsState, setToolApiKey } = await import('./service.ts');

/** What the system's keyring does with a question. */
let keyring: () => Promise<void> = async () => {};
let isMissing = false;
// Encryption only turns the text into bytes. Both directions ask `keyring` at the time of the
// call, so a test can change its behaviour after the module has been loaded.
provideDesktop({
  secrets: {
    isAvailable: () => !isMissing,
    encrypt: (text) => keyring().then(() => Buffer.from(text)),
    decrypt: (data) => keyring().then(() => Buffer.from(data).toString()),
  },
} as Shell);
const closed = async () => {
  throw new KeyringClosedError('closed', !isMissing);
};

const published: unknown[] = [];
broadcastTo(() => [{ send: (event, state) => published.push([event, state]) }]);

// The order matters: the keyring has to work again and the service has to answer freely before the
// key can be stored. The records are emptied last, because storing the key sends a request and
// publishes three events itself.
beforeEach(async () => {
  keyring = async () => {};
  isMissing = false;
  service.mayAnswer = undefined;
  await setToolApiKey({ tool: 'jev', apiKey: AI_KEY });
  service.asked.length = 0;
  published.length = 0;
});

const request: FieldAssignmentRequest = {
  useCase: 'person',
  fields: [{ id: 'lastName', label: 'Last Name', type: 'text', list: false }],
  tokens: [{ text: 'Schmidt', shape: 'word' }],
};
const assigned = (runId = 'run') => assignFields({ runId, request });

it('tells every page in order when a key comes or goes', async () => {
  const state = (configured: boolean) => ({ secretsAvailable: true, tools: [{ id: 'jev', configured }] });
  const events = (available: boolean) => [
    ['vandrel:tools:onChanged', state(available)],
    ['vandrel:reviewAssessor:onChanged', { available }],
    ['vandrel:searchAssistant:onChanged', { available }],
  ];
  expect(await clearToolApiKey('jev')).toEqual(state(false));
  expect(published).toEqual(events(false));
  // Clearing the key has also taken the tool out of the remembered ones, hence this detail and not
  // the one about an unreadable key. Nothing is published for it, as the full list of events below
  // shows.
  expect(await assigned()).toMatchObject({ code: 'unavailable', detail: 'no AI tool is configured' });
  expect(await setToolApiKey({ tool: 'jev', apiKey: AI_KEY })).toEqual({ ok: true, state: state(true) });
  expect(published).toEqual([...events(false), ...events(true)]);
  expect(await assigned()).toMatchObject({ ok: true });
});

it('goes on with the stored key when another one is refused', async () => {
  expect(await setToolApiKey({ tool: 'jev', apiKey: 'other' })).toMatchObject({ ok: false, code: 'invalid-key' });
  expect(await assigned()).toMatchObject({ ok: true });
});

it('sends no key out that it couldn’t store, and says so on every page', async () => {
  // Storing is prepared before the key is tested, so the failure comes before any request.
  keyring = closed;
  isMissing = true;
  expect(await setToolApiKey({ tool: 'jev', apiKey: 'new' })).toMatchObject({ ok: false, code: 'no-encryption' });
  expect(service.asked).toEqual([]);
  expect(published[0]).toMatchObject(['vandrel:tools:onChanged', { secretsAvailable: false }]);
});

it('doesn’t wait for a keyring that waits for its password, and tells when it has opened', async () => {
  const opened = Promise.withResolvers<void>();
  keyring = () => opened.promise;
  // The reading is still pending when the patience of one second runs out. The state then rests on
  // what the last successful read remembered, which is why the tool counts as configured.
  expect(await getToolsState()).toMatchObject({ tools: [{ configured: true }] });
  expect(published).toEqual([]);
  opened.resolve();
  // The late reading publishes once it is through: one event each for the tools, the assessor and
  // the assistant.
  await expect.poll(() => published).toHaveLength(3);
});

it('tells the pages when the key can’t be read any more', async () => {
  keyring = closed;
  // The tool is still remembered as configured but gives no key. That difference makes the service
  // read again and tell the pages, with the search assistant's event last.
  expect(await assigned()).toMatchObject({ code: 'unavailable', detail: 'the API key could not be read' });
  expect(published.at(-1)).toEqual(['vandrel:searchAssistant:onChanged', { available: false }]);
});

it('has one request out for a run, and ends it with a newer one or a cancel', async () => {
  const { promise, resolve: answerAll } = Promise.withResolvers<void>();
  service.mayAnswer = promise;
  const first = assigned();
  const other = assigned('other run');
  await expect.poll(() => service.asked).toHaveLength(2);
  // The same run id again, so this ends `first` but leaves `other` alone.
  const second = assigned();
  expect(await first).toMatchObject({ code: 'cancelled' });
  await expect.poll(() => service.asked).toHaveLength(3);
  // This works only if `first`, when it ended, left the newer request's handle in place; otherwise
  // the cancel would find nothing and `second` would go on waiting.
  cancelRun('run');
  expect(await second).toMatchObject({ code: 'cancelled' });
  answerAll();
  expect(await other).toMatchObject({ ok: true });
  // A cancel for a run with nothing out has to pass without an error.
  cancelRun('run');
});

it('sends nothing that is cancelled while the key is read', async () => {
  keyring = () => sleep(50);
  const asking = assigned();
  // Comes while the key is still being read. The request's handle is registered before the first
  // wait, so the cancel finds it, and the signal is checked again before anything is sent.
  cancelRun('run');
  expect(await asking).toMatchObject({ code: 'cancelled' });
  expect(service.asked).toEqual([]);
});
