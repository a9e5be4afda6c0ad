import { once } from 'node:events';
import { createServer, type ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import { afterAll, afterEach, expect, it, vi } from 'vitest';
import { Agent, startAgentServer } from '../../../../test/agent.ts';
import { derive } from '../../../shared/external-schema/test-instance.ts';
import type { ExternalState } from '../../../shared/external-state.ts';
import type { PageCommand } from '../../../shared/page-commands.ts';
import { provideDesktop } from '../../desktop.ts';
import { connect } from '../../services/test-connection.ts';
import type { Shell } from '../../shell/shell.ts';
import type { ShellWindow } from '../../shell/window.ts';
import { takeReply } from '../command-bus.ts';

// What reaches the page, and what is refused before. What the page does is tried with the page.

const sent: Pick<PageCommand, 'kind' | 'params'>[] = [];
/**
 * Only these members exist. The cast below hides that from the type check, so a tool that reaches
 * for another one fails at run time.
 */
const window: Partial<ShellWindow> = {
  send(_event, command) {
    // The requestId pairs the reply with the call that waits for it. It stays out of the recorded
    // commands, so the rows can compare kind and params alone.
    const { requestId, kind, params } = command as PageCommand;
    sent.push({ kind, params });
    // Replying from within send lets the tool call finish. The kind is echoed as data, which is
    // the answer that the first table expects back.
    takeReply({ requestId, ok: true, data: { done: kind } });
  },
  whileAwake: (task) => task(),
  // Subscribing hands back an unsubscribe that does nothing, and no event of the window ever
  // fires.
  on: () => () => {},
};
provideDesktop({ windows: () => [window] } as Shell);

/**
 * The name given here matters: a claim that names no model is expected to carry it as its model,
 * as the claim_review_case row shows.
 */
const agent = await Agent.connect(await startAgentServer(), 'steward-agent');
afterAll(() => agent.endSession());
afterEach(() => {
  vi.restoreAllMocks();
  // Emptied in place, because the window pushes to this same array. Commands left over from one
  // test would fail the comparison in the next.
  sent.length = 0;
});

const instance = { instanceId: 'u0123456789ab', name: 'Ours', apiUrl: 'http://x', origin: 'unmanaged' } as const;
/**
 * The schema has a record query and nothing for reviews, which is why get_review_history is
 * refused for this instance further down.
 */
const external: ExternalState = {
  status: 'ready',
  instance,
  schema: derive('type Query { record: Record } type Record { id: ID! }'),
};
/**
 * The rows use this state to show that navigating and closing a tab do without a ready engine,
 * while list_review_cases and remove_batch are refused in it.
 */
const starting = { runtime: { status: 'starting', profileId: 'p' } } as const;
const ready = { runtime: { status: 'ready', profileId: 'p', endpointUrl: 'http://localhost:1/graphql' } } as const;
const nothing = { activeId: null };

type Connection = Parameters<typeof connect>[0];
type Args = { [name: string]: unknown };

// A row holds a title, the connection, the tool, the agent's arguments, then the kind and params
// that the page gets. The last differ from the arguments where the tool drops, adds or translates
// something: agentStatus and random_string disappear, byOther and fileName are added, and "city =
// Bonn" becomes "address.city= Bonn", while "Moss" stays as it is.
it.each<[string, Connection, string, Args, string, Args]>([
  [
    'a page with columns for all, while the engine starts',
    starting,
    'navigate',
    { page: 'search', resultColumns: null, profileId: 'p', note: '', agentStatus: { message: 'Searching' } },
    'ui.navigate',
    { page: 'search', resultColumns: null, profileId: 'p', note: '' },
  ],
  [
    "filters by the columns' ids, as each language has its own names for them, and a text as it is",
    starting,
    'navigate',
    { page: 'batch', batchId: 'b', recordFilter: ['city = Bonn', 'count>=2', 'Moss', 'a.example/?b=1'] },
    'ui.navigate',
    { page: 'batch', batchId: 'b', recordFilter: ['address.city= Bonn', '_count>=2', 'Moss', 'a.example/?b=1'] },
  ],
  ['no tab for the active one', starting, 'close_tab', {}, 'ui.closeTab', {}],
  [
    'nothing but an open window for what it shows, and no filler',
    nothing,
    'get_current_page',
    { random_string: 'x' },
    'ui.getState',
    {},
  ],
  [
    "the agent's program for the model that decides",
    ready,
    'claim_review_case',
    { caseId: 'c' },
    'review.claim',
    { caseId: 'c', byOther: false, model: 'steward-agent' },
  ],
  [
    'a model that was named',
    ready,
    'resolve_review_case',
    { caseId: 'c', verdicts: [], reason: 'Same person', model: 'm-2' },
    'review.resolve',
    { caseId: 'c', byOther: false, verdicts: [], reason: 'Same person', model: 'm-2' },
  ],
  [
    'a file for the active profile',
    ready,
    'import_file',
    { profileId: 'p', filePath: '/files/people.csv' },
    'import.file',
    { kind: 'local', profileId: 'p', useCaseId: 'person', filePath: '/files/people.csv', fileName: 'people.csv' },
  ],
  [
    'a file for an instance',
    { external },
    'import_file',
    { profileId: instance.instanceId, filePath: '/files/people.csv', columnMapping: { Name: 'lastName' } },
    'import.file',
    {
      kind: 'external',
      instanceId: instance.instanceId,
      filePath: '/files/people.csv',
      fileName: 'people.csv',
      columnMapping: { Name: 'lastName' },
    },
  ],
  [
    'whose batch is deleted',
    ready,
    'remove_batch',
    { profileId: 'p', batchId: 'b' },
    'batch.delete',
    { profileId: 'p', batchId: 'b', userName: 'People' },
  ],
])('sends the page %s', async (_what, connection, tool, args, kind, params) => {
  connect(connection);
  expect(await agent.json(`vandrel_amblet_${tool}`, args)).toEqual({ done: kind });
  // Comparing the whole array also catches a command sent twice. Keys whose value is undefined are
  // passed over by toEqual.
  expect(sent).toEqual([{ kind, params }]);
});

it('sends the page nothing to review before the engine has loaded its records', async () => {
  // Replaced before each claim below. The server looks the variable up when a request comes in, so
  // the handler set last is the one that runs.
  let whileLoading = (_answer: ServerResponse) => {};
  const engine = createServer((_request, answer) => whileLoading(answer)).listen(0, '127.0.0.1');
  afterAll(() => void engine.close());
  // Port 0 lets the system choose a free port, which can be read only once the server listens.
  await once(engine, 'listening');
  const endpointUrl = `http://127.0.0.1:${(engine.address() as AddressInfo).port}/graphql`;
  const claim = (options?: { signal: AbortSignal }) => {
    // Connected anew for each claim, because the second case leaves nothing connected.
    connect({ runtime: { status: 'ready', profileId: 'p', endpointUrl } });
    return agent.call('vandrel_amblet_claim_review_case', { caseId: 'c' }, options);
  };

  // Notes how many commands the page had received when each request reached the engine.
  const sentBefore: number[] = [];
  whileLoading = (answer) => {
    sentBefore.push(sent.length);
    answer.end('{}');
  };
  expect(await claim()).toMatchObject({ isError: false });
  // One request came in while 0 commands were out, and one command followed. The splice counts and
  // empties in one step, so the check at the end speaks for the two later cases alone.
  expect([sentBefore, sent.splice(0).length]).toEqual([[0], 1]);

  // The profile goes away while the request is open, and only then does the engine answer. The
  // claim has to notice that its profile is no longer the active one.
  whileLoading = (answer) => {
    connect(nothing);
    answer.end('{}');
  };
  expect((await claim()).texts[0]).toContain('Another profile was activated meanwhile');

  const agentGivesUp = new AbortController();
  const { promise: isNoLongerAsked, resolve } = Promise.withResolvers<void>();
  // Giving up from inside the handler makes sure that the request is under way. The answer is
  // never ended, so its close event can come only from the connection being dropped.
  whileLoading = (answer) => {
    answer.once('close', resolve);
    agentGivesUp.abort();
  };
  await expect(claim({ signal: agentGivesUp.signal })).rejects.toThrow();
  // Waits until the engine has seen the request dropped, so that the list is not checked while the
  // call is still being wound up.
  await isNoLongerAsked;
  expect(sent).toEqual([]);
});

const file = { filePath: '/files/people.csv' };
const batch = { profileId: 'p', batchId: 'b' };

// Here the connection comes after the arguments, and the last column is a part of the refusal:
// toThrow looks for a string anywhere in the message, so a fragment such as "lastname" is enough.
it.each<[string, string, Args, Connection, string]>([
  ['nothing active', 'navigate', { page: 'home' }, nothing, 'Activate one with vandrel_amblet_activate_profile'],
  ['nothing active', 'close_tab', {}, nothing, 'Activate one with vandrel_amblet_activate_profile'],
  ['nothing active', 'list_review_cases', {}, nothing, 'Activate one with vandrel_amblet_activate_profile'],
  ['nothing active', 'import_file', file, nothing, 'Activate one with vandrel_amblet_activate_profile'],
  ['an engine here', 'import_file', { filePath: 'people.csv' }, ready, 'must be an absolute path'],
  ['an engine that starts', 'list_review_cases', {}, starting, 'is not ready (status: starting)'],
  ['an engine that starts', 'remove_batch', batch, starting, 'is not ready (status: starting)'],
  ['an instance', 'get_review_history', { recordIds: ['r'] }, { external }, 'does not answer the review operations'],
  ['an instance', 'remove_batch', batch, { external }, 'Activate a profile tagged `local`'],
  ['another profile', 'import_file', { ...file, profileId: 'other' }, ready, 'Activate it first'],
  ['a profile while an instance is connected', 'import_file', { ...file, profileId: 'p' }, { external }, 'Activate it'],
  ['another profile', 'remove_batch', { ...batch, profileId: 'other' }, starting, 'Activate it first'],
  [
    'a field that is no column',
    'navigate',
    { page: 'search', resultColumns: ['size', 'firstName'] },
    starting,
    "resultColumns doesn't know firstName. Do you mean golden.firstName? vandrel_amblet_get_page_options",
  ],
  [
    'an order that the table has not',
    'navigate',
    { page: 'compare', recordSort: { key: 'age' } },
    ready,
    "recordSort doesn't know age. vandrel_amblet_get_page_options, page entity, lists what it takes.",
  ],
  [
    'a filter by no column',
    'navigate',
    { page: 'entity', recordFilter: ['linked=r', 'town=Bonn'] },
    starting,
    "recordFilter doesn't know town. vandrel_amblet_get_page_options, page entity",
  ],
  [
    'an argument that it never had',
    'delete_records',
    { recordIds: ['r'], dryRun: true },
    ready,
    'Unrecognized key: "dryRun"',
  ],
  ['a record of its id alone', 'submit_record', { record: { id: 'r', address: { city: ' ' } } }, ready, 'no values'],
  [
    'a record of its time alone',
    'submit_record',
    { record: { id: 'r', recordedAt: '2026-01-01' } },
    ready,
    'no values',
  ],
  ['a field of no profile', 'navigate', { page: 'search', searchParams: { lastname: 'Moss' } }, starting, 'lastname'],
  ['a file that never was', 'navigate', { page: 'screening', filePath: '/nope.csv' }, starting, 'no file /nope.csv'],
  ['a file', 'navigate', { page: 'import', ...file }, starting, 'The page import takes no filePath.'],
  ['another profile', 'navigate', { page: 'datasets', profileId: 'other' }, ready, 'takes no profileId'],
  ['no profile at all', 'navigate', { page: 'edit_profile', profileId: 'nope' }, ready, 'No profile with id nope'],
  ['no value', 'search', { params: { address: { city: '' } } }, ready, 'Nothing was searched'],
  ['a map', 'export_entity_diagram', { entityId: 'e', diagramMode: 'map' }, ready, 'diagramMode'],
])('for %s, refuses %s before the page hears of it', async (_what, tool, args, connection, refusal) => {
  connect(connection);
  await expect(agent.json(`vandrel_amblet_${tool}`, args)).rejects.toThrow(refusal);
  // The refusal alone would not show that it came in time; a command sent before it would still be
  // in this list.
  expect(sent).toEqual([]);
});
