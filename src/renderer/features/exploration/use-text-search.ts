/*
 * Turns the text of a search box into one TextSearch that says how far its reading has come. The
 * id lookups go first; only when they miss is a request built from the words and the free fields
 * checked for obstacles and passed to the assistant. Without an assistant the words are still read
 * if they name their fields. The stages are derived anew from the hooks' results, and memos keep
 * their objects the same while nothing changes, which the effect that counts outcomes relies on.
 */
import { useEffect, useMemo, useRef } from 'react';
import type { FoundEntity, SearchParams } from '../../../shared/entity-engine.ts';
import type { AiFailure, FieldAssignmentRequest } from '../../../shared/ipc-contracts/ai.ts';
import { getFieldValue } from '../../../shared/record-fields.ts';
import {
  MAX_ASSIGNABLE_FIELDS,
  MAX_TOKEN_LENGTH,
  MAX_TOKENS,
  paramsFromAssignment,
  tokenize,
  tokenShape,
} from '../../../shared/search-tokens.ts';
import type { AssistantState } from '../../../shared/tools-state.ts';
import type { SchemaConfig } from '../../../shared/use-cases.ts';
import { useEntityByRecordLookup, useEntityLookup } from '../../connection/use-entity-lookup.ts';
import { useSearchAssistant } from '../../lib/search-assistant.ts';
import { track } from '../../lib/track.ts';
import { useLatestCallback } from '../../lib/use-latest-callback.ts';
import { chipsOf, paramsOf } from './FieldSearchBox/search-chips.ts';
import { namedValues, type OfferedField } from './FieldSearchBox/search-options.ts';
import { useOfferedFields } from './FieldSearchBox/use-offered-fields.ts';
import { useFieldAssignment } from './use-field-assignment.ts';

/** What has become of the free text. */
export type TextSearch =
  | { stage: 'idle' }
  | { stage: 'pending' }
  | { stage: 'found'; entity: FoundEntity }
  /** Its words are in their fields, beside the chips. */
  | { stage: 'read'; params: SearchParams; fieldCount: number }
  | { stage: 'unread'; reason: 'no-assistant' | 'no-fields'; notInBuild?: true }
  | { stage: 'failed'; code: AiFailure['code'] | 'lookup-failed'; detail: string; retry?: () => void };

interface TextSearchInput {
  text: string;
  /** Null without any. */
  chipParams: SearchParams | null;
  /** What can be searched by; null while that isn't known. */
  config: SchemaConfig | null;
  connection: 'local' | 'external' | 'none';
  isReady: boolean;
}

/**
 * Takes free text for the id of an entity, then for that of a record; what is neither, an AI tool reads into fields.
 * Beside chips it can't be an id.
 */
export function useTextSearch({ text, chipParams, config, connection, isReady }: TextSearchInput): TextSearch {
  const wanted = text.trim();
  // With chips, or before it is ready, this gives 'missed' at once and looks nothing up.
  const byId = useIdSearch(wanted, chipParams === null && isReady);
  // Null without text or config. The steps below depend on this object, so it must stay the same
  // one between renders with equal inputs.
  const request = useMemo(
    () => (config && wanted ? fieldAssignmentRequest(wanted, chipParams, config) : null),
    [wanted, chipParams, config],
  );
  // Asks for isReady again, since 'missed' also comes back when no lookup was made for want of it.
  const isReadable = byId.stage === 'missed' && isReady && request !== null;
  const assistant = useSearchAssistant(wanted !== '');
  const isAssisted = assistant?.available;
  const obstacle = useMemo(
    () => (isReadable ? obstacleTo(request, assistant) : null),
    [isReadable, request, assistant],
  );
  // Null while the assistant's state is unknown, too: isAssisted is undefined then, though there
  // is no obstacle yet.
  const assignment = useFieldAssignment(isReadable && isAssisted && !obstacle ? request : null);
  const fields = useOfferedFields(config);

  // The order of the cases matters: an id that was found, or whose lookup failed, wins over any
  // reading of the words.
  const search = useMemo((): TextSearch => {
    if (wanted === '') return { stage: 'idle' };
    if (byId.stage === 'found' || byId.stage === 'failed') return byId;
    // Names of fields are tried only where the assistant is known to be unavailable; a text that
    // is too large for an available one keeps its obstacle.
    if (obstacle) return (isAssisted === false && searchByNames(wanted, chipParams, fields)) || obstacle;
    // Also covers a running id lookup, a missing config and an assistant whose state isn't known
    // yet.
    if (!assignment || !request) return { stage: 'pending' };
    // Only a failure carries 'ok'; an assignment that succeeded is the list itself.
    if ('ok' in assignment) return { stage: 'failed', code: assignment.code, detail: assignment.detail };
    const tokens = request.tokens.map((token) => token.text);
    const params = paramsFromAssignment(tokens, assignment, config?.fields ?? [], chipParams);
    // Two words for the same field count once.
    return { stage: 'read', params, fieldCount: new Set(assignment).size };
  }, [wanted, byId, obstacle, assignment, request, config, chipParams, isAssisted, fields]);
  useTrackedOutcome(search, request, connection);
  return search;
}

type IdSearch =
  | Extract<TextSearch, { stage: 'pending' | 'found' | 'failed' }>
  /** No entity and no record has that id. */
  | { stage: 'missed' };

/**
 * Asks for an entity first and for a record only once that lookup has settled without one, so a
 * hit needs a single lookup.
 */
function useIdSearch(wanted: string, mayBeId: boolean): IdSearch {
  const isAsked = mayBeId && wanted !== '';
  const byId = useEntityLookup(isAsked ? wanted : null);
  const isRecordAsked = isAsked && byId.settled && !byId.entity;
  const byRecord = useEntityByRecordLookup(isRecordAsked ? wanted : null);

  const entity = (isAsked && (byId.entity ?? (isRecordAsked ? byRecord.entity : null))) || null;
  // Without a question there is nothing to wait for. With one, only the record lookup can settle a
  // miss; until it is asked, the search is pending.
  const isSettled = !isAsked || (isRecordAsked && byRecord.settled);
  // The entity's error comes before the record's, and retry repeats just the lookup whose error is
  // shown. An entity found by the other lookup still wins, as it is checked first below.
  const failed = isAsked ? [byId, byRecord].find(({ error }) => error) : undefined;
  const failure = failed?.error?.message;
  const retry = useLatestCallback(() => failed?.refetch());
  return useMemo((): IdSearch => {
    if (entity) return { stage: 'found', entity: { ...entity, score: 1, hitScore: 1 } };
    if (!isSettled) return { stage: 'pending' };
    // An id that couldn't be looked up may well exist.
    return failure === undefined
      ? { stage: 'missed' }
      : { stage: 'failed', code: 'lookup-failed', detail: failure, retry };
  }, [entity, isSettled, failure, retry]);
}

/** The words, and the fields that are still free for them. */
function fieldAssignmentRequest(
  text: string,
  chipParams: SearchParams | null,
  { id, fields }: SchemaConfig,
): FieldAssignmentRequest {
  // A field without a searchable flag counts as searchable, and one whose chip is blank is still
  // free. The limit is applied last, so that fields left out don't use it up.
  return {
    useCase: id,
    fields: fields
      .filter((field) => field.searchable !== false && !getFieldValue(chipParams ?? {}, field.id).trim())
      .flatMap(({ id, label, group, type, list = false }) =>
        type === 'boolean' ? [] : { id, label, ...(group && { group }), type, list },
      )
      .slice(0, MAX_ASSIGNABLE_FIELDS),
    tokens: tokenize(text).map((token) => ({ text: token, shape: tokenShape(token) })),
  };
}

/** What needs no assistant: each value stands behind the name of its field. */
function searchByNames(
  text: string,
  chipParams: SearchParams | null,
  fields: readonly OfferedField[],
): TextSearch | null {
  const values = namedValues(text, fields);
  // The named values come last in the map, so they replace a chip of the same field: with the chip
  // port 'Kiel', 'Port Port Said name Vega' gives port 'Port Said' and name 'Vega', and a
  // fieldCount of 2.
  const params = values && paramsOf(new Map([...chipsOf(chipParams, fields), ...values]), fields);
  return params && { stage: 'read', params, fieldCount: values.size };
}

/** Why the text isn't even sent. */
function obstacleTo(request: FieldAssignmentRequest, assistant: AssistantState | null): TextSearch | null {
  const { fields, tokens } = request;
  // Not known yet, which is no obstacle: the search stays pending.
  if (assistant === null) return null;
  const { available, notInBuild } = assistant;
  if (!available) return { stage: 'unread', reason: 'no-assistant', ...(notInBuild && { notInBuild }) };
  if (fields.length === 0 || tokens.length === 0) return { stage: 'unread', reason: 'no-fields' };
  // Both limits are inclusive.
  if (tokens.length <= MAX_TOKENS && tokens.every(({ text }) => text.length <= MAX_TOKEN_LENGTH)) return null;
  return { stage: 'failed', code: 'too-large', detail: `${tokens.length} words, at most ${MAX_TOKENS} are read` };
}

/**
 * An unread text has no entry, as its reason is reported instead.
 */
const OUTCOMES = { found: 'id', read: 'read', failed: 'failed' } as const;

/** Counts each text once, however often it is drawn. */
function useTrackedOutcome(
  search: TextSearch,
  request: FieldAssignmentRequest | null,
  connection: TextSearchInput['connection'],
): void {
  // Outlives an emptied box: a null request returns before it is touched, so the same words typed
  // again aren't counted twice.
  const counted = useRef('');
  useEffect(() => {
    if (!request || connection === 'none' || search.stage === 'idle' || search.stage === 'pending') return;
    // Built from the words and fields rather than the raw text, so other blanks between the same
    // words give the same key.
    const key = JSON.stringify(request);
    if (key === counted.current) return;
    counted.current = key;
    track('Text Search Run', {
      connection,
      tokens: request.tokens.length,
      fields: search.stage === 'read' ? search.fieldCount : 0,
      outcome: search.stage === 'unread' ? search.reason : OUTCOMES[search.stage],
    });
  }, [search, request, connection]);
}
