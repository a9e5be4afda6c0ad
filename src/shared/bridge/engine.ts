/*
 * Declares the calls around the local engine: profiles, its running state, record counts, batches,
 * the stream of entities and the rules. Most calls name a profile by its id, which is plain text.
 * Calls that take several values pack them into one object for a single schema. Changes in
 * profiles, runtime and assembly are also told by events, so that a window can follow what it
 * didn't start itself.
 */
import type { AssemblyIndicator } from '../assembly-indicator.ts';
import type { BatchDetail, BatchProjection, EntityRecords } from '../batch-detail.ts';
import type { OverlapIndex } from '../dataset-overlap.ts';
import type { EntityStreamPayload } from '../entity-events.ts';
import {
  type BatchEntityRecords,
  type BatchHistoryEntry,
  type BatchRef,
  type BatchReserve,
  type BatchSave,
  batchEntityRecordsSchema,
  batchRefSchema,
  batchReserveSchema,
  batchSaveSchema,
} from '../ipc-contracts/batches.ts';
import { text } from '../ipc-contracts/coerced.ts';
import {
  type KeptRecords,
  type Profile,
  type ProfileCounts,
  type ProfileDraft,
  type ProfileIdParam,
  type ProfileStatsPatch,
  type ProfilesChangedPayload,
  profileDraftSchema,
  profileIdParamSchema,
  profileStatsPatchSchema,
  type RuntimeState,
} from '../ipc-contracts/profiles.ts';
import type { RuleGroup, RuleSummary } from '../rules.ts';
import { event, packed, request } from './members.ts';

/**
 * `upsert` and `apply` take the same draft and schema and differ in their effect on the engine.
 * `apply` wraps the profile in an object, `upsert` gives it bare.
 */
export const profiles = {
  list: request<() => Profile[]>(),
  activeId: request<() => string | null>(),
  /** Saves without starting anything. */
  upsert: request<(draft: ProfileDraft) => Profile>(profileDraftSchema),
  /** Saves, and starts the engine where the change asks for it. */
  apply: request<(draft: ProfileDraft) => { profile: Profile }>(profileDraftSchema),
  remove: packed<(id: string) => { ok: true }, ProfileIdParam>(profileIdParamSchema, (id) => ({ id })),
  onChanged: event<ProfilesChangedPayload>(),
  onRecordsKept: event<KeptRecords>(),
};

/**
 * `id` comes after the spread, so nothing in `opts` can replace it. Without `opts` the spread adds
 * nothing: `activate('p1')` packs to `{ id: 'p1' }`.
 */
export const runtime = {
  status: request<() => RuntimeState>(),
  activate: packed<(id: string, opts?: { freshPort?: boolean }) => RuntimeState, ProfileIdParam>(
    profileIdParamSchema,
    (id, opts) => ({ ...opts, id }),
  ),
  deactivate: request<() => RuntimeState>(),
  onChanged: event<RuntimeState>(),
};

/**
 * `patch` takes `recordsAdded` and answers with the counts, so the caller needs no `get`
 * afterwards.
 */
export const profileStats = {
  get: request<(profileId: string) => ProfileCounts>(text),
  patch: packed<(profileId: string, recordsAdded: number) => ProfileCounts, ProfileStatsPatch>(
    profileStatsPatchSchema,
    (profileId, recordsAdded) => ({ profileId, recordsAdded }),
  ),
};

/**
 * Shared by the calls that name one batch. Both ids are strings, so the compiler doesn't notice
 * when they are swapped.
 */
const batchRef = (profileId: string, batchId: string): BatchRef => ({ profileId, batchId });

/**
 * `reserve` has to come before the records are submitted. `remove` takes one batch of a profile,
 * while `clear` takes the profile alone.
 */
export const batches = {
  list: request<(profileId: string) => BatchHistoryEntry[]>(text),
  save: request<(batch: BatchSave) => BatchHistoryEntry>(batchSaveSchema),
  /** Registers the ids of records that are about to be submitted, beside those before. */
  reserve: packed<(profileId: string, batchId: string, recordIds: string[]) => void, BatchReserve>(
    batchReserveSchema,
    (profileId, batchId, recordIds) => ({ profileId, batchId, recordIds }),
  ),
  /** Null unless the profile's engine runs and the dataset has records. */
  project: packed<(profileId: string, batchId: string) => BatchProjection | null, BatchRef>(batchRefSchema, batchRef),
  loadDetail: packed<(profileId: string, batchId: string) => BatchDetail, BatchRef>(batchRefSchema, batchRef),
  loadOverlapIndex: request<(profileId: string) => OverlapIndex>(text),
  exportAll: request<(profileId: string) => string>(text),
  loadEntityRecords: packed<(profileId: string, entityIds: string[]) => EntityRecords, BatchEntityRecords>(
    batchEntityRecordsSchema,
    (profileId, entityIds) => ({ profileId, entityIds }),
  ),
  remove: packed<(profileId: string, batchId: string) => void, BatchRef>(batchRefSchema, batchRef),
  clear: request<(profileId: string) => void>(text),
};

/**
 * Events only: there is no call here to ask for what came before a listener was added.
 */
export const entityStream = { onEvent: event<EntityStreamPayload>() };

export const assembly = {
  get: request<() => AssemblyIndicator>(),
  onChanged: event<AssemblyIndicator>(),
};

/** The rules that the engine ships for a use case. */
export const useCaseRules = {
  get: request<(useCaseId: string) => RuleSummary[]>(text),
  getGroups: request<(useCaseId: string) => RuleGroup[]>(text),
};
