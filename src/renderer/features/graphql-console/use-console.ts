/*
 * Holds the state of the GraphQL console and the actions that change it. The texts come from an
 * example, the user, a saved query, an earlier run or an agent's preset, and `run` sends them to
 * the current target. Its answer goes into the library under the connection it was sent to, and
 * onto the screen only if that connection is still shown. While rendering, the hook compares its
 * state with the target and drops what belongs to another connection. The texts are also copied
 * outside the component, so that the next visit can go on from them.
 */
import { useEffect, useMemo, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { messageOf } from '../../../shared/error-message.ts';
import type { GraphQLHistoryEntry, SavedGraphQLQuery } from '../../../shared/ipc-contracts/console.ts';
import { track } from '../../lib/track.ts';
import { useLatestCallback } from '../../lib/use-latest-callback.ts';
import { type ConsoleResult, consoleResult, failure } from './console-result.ts';
import {
  type ConsolePreset,
  clearActiveGqlConsole,
  consumePendingGqlConsole,
  onGqlConsoleRequest,
  setActiveGqlConsole,
} from './controller.ts';
import { ANONYMOUS, operationInfo } from './operation-info.ts';
import { prettifyQuery } from './prettify.ts';
import { type ConsoleSample, getExternalSamples, getSamples } from './samples.ts';
import { type ConsoleTarget, useConsoleTarget } from './use-console-target.ts';
import { useLibrary } from './use-library.ts';

const DEFAULT_HEADERS = JSON.stringify({ 'Content-Type': 'application/json' }, null, 2);

interface Shown {
  query: string;
  variables: string;
  headers: string;
  /** The example or saved query that was loaded last. */
  activeId: string | null;
  /** The run whose answer is shown. */
  activeHid: string | null;
  result: ConsoleResult | null;
  /** The texts are the user's own by now: no example takes their place by itself. */
  isDirty: boolean;
  /** What an agent wants to be run, once the editors hold it and the target is ready. */
  pendingRun: ConsolePreset | null;
  /**
   * The connection that `result` and `activeHid` belong to. It is compared with the target's key
   * at each render.
   */
  storageKey: string | null;
  /**
   * The examples last taken over from the target, kept to notice when new ones differ.
   */
  samples: readonly ConsoleSample[];
}

/**
 * Leaves out the answer, the run to come and the storage key, so a page that is opened again
 * starts without them.
 */
type Texts = Pick<Shown, 'query' | 'variables' | 'headers' | 'activeId' | 'isDirty' | 'samples'>;

/** What the editors held when the page was left. In memory only: headers may hold a password. */
export const leftTexts: { current: Texts | null } = { current: null };

/** The texts of the console, what is done with them, and what came of it. */
export function useConsole() {
  const { t } = useTranslation();
  const target = useConsoleTarget();
  const library = useLibrary(target.storageKey);
  const samples = useMemo(() => samplesFor(target), [target]);
  // What was left is spread last and so wins over the first example; on a first visit it is null,
  // which spreads to nothing.
  const [shown, setShown] = useState<Shown>(() => ({
    ...loaded(samples[0]),
    headers: DEFAULT_HEADERS,
    pendingRun: null,
    storageKey: target.storageKey,
    samples,
    ...leftTexts.current,
  }));
  /** Names the target of the request that is under way. */
  const [running, setRunning] = useState<{ on: string | null } | null>(null);
  // Merges into the latest state and not into that of this render, so several calls in a row don't
  // undo each other.
  const show = (change: Partial<Shown>) => setShown((now) => ({ ...now, ...change }));

  // An answer goes with its connection: another one doesn't know its entities.
  if (shown.storageKey !== target.storageKey) show({ storageKey: target.storageKey, result: null, activeHid: null });
  // State is set during rendering here, so React renders again at once. Each `show` must store the
  // very value that its condition compares, or this would never end. Texts the user has written
  // stay, and only the list of examples changes.
  if (!haveSameTexts(shown.samples, samples)) show({ samples, ...(!shown.isDirty && loaded(samples[0])) });

  const { query, variables, headers, activeId, isDirty, pendingRun } = shown;
  const operation = useMemo(() => operationInfo(query), [query]);

  const run = useLatestCallback(async () => {
    // One request at a time, and none before the target is ready; such a call does nothing and
    // isn't remembered.
    if (running || !target.ready) return;
    // By the end the texts may be others, and so may the connection.
    const finish = (status: number, body: unknown, ms: number) => {
      const result = consoleResult(status, body, ms);
      const entry = historyEntry(operation.name, query, variables, result);
      library.addRun(target.storageKey, entry);
      // After a switch of connection the state is returned as it was; the run is then found only
      // in the history of the connection it began with.
      setShown((now) => (now.storageKey === target.storageKey ? { ...now, result, activeHid: entry.hid } : now));
    };
    const connection = target.kind === 'external' ? 'external' : 'local';
    let parsed: { [name: string]: unknown };
    try {
      // Blank text counts as no variables, since `JSON.parse` would throw on it.
      parsed = variables.trim() === '' ? {} : JSON.parse(variables);
    } catch (error) {
      // Ends like a run with status 400 and 0 ms, so it shows up in the history though nothing was
      // sent. `running` isn't set yet and needs no reset.
      finish(400, failure(t('gqlConsole.errors.invalidVariablesJson', { error: messageOf(error) })), 0);
      return;
    }
    setRunning({ on: target.targetLabel });
    const startedAt = performance.now();
    const elapsed = () => Math.round(performance.now() - startedAt);
    try {
      const { status, body } = await target.run({
        query,
        variables: parsed,
        ...(operation.name !== ANONYMOUS && { operationName: operation.name }),
        ...(connection === 'local' && { headers: parseHeaders(headers) }),
      });
      // Read before the tracking and the processing of the answer, so that these don't count as
      // time of the request.
      const ms = elapsed();
      track('Console Query Run', { connection, outcome: isSuccess(status) ? 'ok' : 'error' });
      finish(status, body, ms);
    } catch (error) {
      track('Console Query Run', { connection, outcome: 'failed' });
      // Status 0 marks a run that got no usable answer, such as a failed connection or a body that
      // isn't JSON.
      finish(0, failure(messageOf(error) || t('gqlConsole.errors.networkRequestFailed')), elapsed());
    } finally {
      setRunning(null);
    }
  });

  // A field that the preset lacks leaves its editor as it is. A preset that isn't to be run also
  // cancels one that was still waiting.
  const applyPreset = useLatestCallback((preset: ConsolePreset) => {
    const { query: newQuery, variables: newVariables } = preset;
    show({
      ...(newQuery !== undefined && { query: newQuery, isDirty: true }),
      ...(newVariables !== undefined && { variables: newVariables, isDirty: true }),
      pendingRun: preset.run ? preset : null,
      activeHid: null,
      result: null,
    });
  });
  // Takes a preset that was requested before the page opened, then listens for later ones until it
  // closes.
  useEffect(() => {
    const waiting = consumePendingGqlConsole();
    if (waiting) applyPreset(waiting);
    return onGqlConsoleRequest(applyPreset);
  }, [applyPreset]);

  // If the user edits a text while the preset waits for its target, the texts no longer match and
  // nothing is run by itself. A field missing from the preset matches whatever its editor holds.
  const canRunPending =
    pendingRun !== null &&
    target.ready &&
    !running &&
    (pendingRun.query ?? query) === query &&
    (pendingRun.variables ?? variables) === variables;
  useEffect(() => {
    if (!canRunPending) return;
    // Cleared before the run starts; otherwise the condition would hold again when the run ends,
    // and the query would be sent over and over.
    setShown((now) => ({ ...now, pendingRun: null }));
    void run();
  }, [canRunPending, run]);

  useEffect(() => {
    const texts = { query, variables };
    setActiveGqlConsole(texts);
    return () => clearActiveGqlConsole(texts);
  }, [query, variables]);

  // Copied after each change and not on leaving, so the latest texts are there whenever the page
  // goes.
  useEffect(() => {
    leftTexts.current = { query, variables, headers, activeId, isDirty, samples };
  }, [query, variables, headers, activeId, isDirty, samples]);

  return {
    ...shown,
    target,
    library,
    operation,
    running,
    run,
    setQuery: (text: string) => show({ query: text, isDirty: true }),
    setVariables: (text: string) => show({ variables: text, isDirty: true }),
    // Doesn't mark the texts as the user's own: an example may still replace the query, and it
    // leaves the headers alone.
    setHeaders: (text: string) => show({ headers: text }),
    prettify: () => show({ query: prettifyQuery(query), isDirty: true }),
    // An example without variables keeps those in the editor, whereas one that is loaded by itself
    // falls back to `{}`.
    pickSample: (sample: Pick<ConsoleSample, 'id' | 'query' | 'vars'>) => show(loaded(sample, variables)),
    pickRun: (entry: GraphQLHistoryEntry) =>
      show({
        ...keptTexts(entry),
        isDirty: true,
        activeId: null,
        activeHid: entry.hid,
        result: keptResult(entry),
      }),
    save: () => {
      const saved = savedQuery(operation, query, variables, library.saved);
      library.save(saved);
      show({ activeId: saved.id });
    },
    removeSaved: (id: string) => {
      library.removeSaved(id);
      // Only the mark goes; the texts stay in the editors.
      if (activeId === id) show({ activeId: null });
    },
    removeRun: (hid: string) => {
      library.removeRun(hid);
      if (shown.activeHid === hid) show({ activeHid: null });
    },
    clearHistory: () => {
      library.clearHistory();
      show({ activeHid: null });
    },
  };
}

export type Console = ReturnType<typeof useConsole>;

/**
 * An external instance whose schema isn't read yet has no use case either, and so gets the
 * examples for `person`.
 */
function samplesFor({ kind, schema, useCaseId }: ConsoleTarget): ConsoleSample[] {
  return kind === 'external' && schema ? getExternalSamples(schema) : getSamples(useCaseId ?? 'person');
}

/** An instance's schema comes anew with each change of its connection, mostly as it was. */
function haveSameTexts(some: readonly ConsoleSample[], others: readonly ConsoleSample[]): boolean {
  // Only queries and variables are compared, in order. Examples that differ in nothing else count
  // as the same and don't reload the editors.
  return (
    some === others ||
    (some.length === others.length &&
      some.every(({ query, vars }, at) => query === others[at]!.query && vars === others[at]!.vars))
  );
}

function loaded(sample: Pick<ConsoleSample, 'id' | 'query' | 'vars'> | undefined, variables = '{}') {
  return {
    query: sample?.query ?? '',
    variables: sample?.vars || variables,
    activeId: sample?.id ?? null,
    activeHid: null,
    result: null,
    isDirty: false,
  };
}

const isSuccess = (status: number) => status >= 200 && status < 300;

/** What isn't JSON, or has no names, sends no headers. */
function parseHeaders(text: string): { [name: string]: string } {
  try {
    const parsed: unknown = JSON.parse(text);
    // `null` is an object to `typeof` too, but spreads to nothing, so it gives no headers like the
    // other cases.
    return typeof parsed === 'object' && !Array.isArray(parsed) ? { ...parsed } : {};
  } catch {
    return {};
  }
}

function historyEntry(op: string, query: string, vars: string, result: ConsoleResult): GraphQLHistoryEntry {
  const now = new Date();
  return {
    hid: `h_${now.getTime()}_${now.getMilliseconds()}`,
    op,
    status: result.status,
    ms: result.ms,
    error: result.isError,
    time: now.toLocaleTimeString([], { hour: '2-digit', minute: '2-digit', second: '2-digit' }),
    query,
    vars,
    resultText: result.text,
  };
}

/** What was too long to keep may still stand in its editor, and stays there. */
function keptTexts({ query, vars, isPartial }: GraphQLHistoryEntry): Partial<Shown> {
  // Both conditions are needed: an empty text in a complete entry really was empty, and so it
  // clears the editor.
  return { ...(!(isPartial && query === '') && { query }), ...(!(isPartial && vars === '') && { variables: vars }) };
}

/**
 * Builds the answer again from its stored text, with the stored error flag in place of the one
 * worked out anew. Text that is empty or was cut short of valid JSON gives no answer.
 */
function keptResult({ resultText, status, ms, error }: GraphQLHistoryEntry): ConsoleResult | null {
  if (resultText === '') return null;
  try {
    return { ...consoleResult(status, JSON.parse(resultText), ms), isError: error };
  } catch {
    return null;
  }
}

function savedQuery(
  { kind, name: op }: Console['operation'],
  query: string,
  vars: string,
  others: readonly SavedGraphQLQuery[],
): SavedGraphQLQuery {
  const word = kind === 'mutation' ? 'Mutation' : 'Query';
  // Counts the saved names that begin with the same word: beside `Query 1` and `Mutation 1`, the
  // next query becomes `Query 2`. Whatever isn't a mutation is named as a query.
  const number = others.filter(({ name }) => name.startsWith(`${word} `)).length + 1;
  const timestamp = Date.now();
  return { id: `saved_${timestamp}`, name: `${word} ${number}`, op, query, vars, timestamp };
}
