import { messageOf } from '../../shared/error-message.ts';
import type { ReviewLockRecord } from '../../shared/ipc-contracts/preferences.ts';
import { vandrelBridge } from '../lib/bridge.ts';
import { track } from '../lib/track.ts';
import {
  combineCandidateEntities,
  hasCandidateEntities,
  isManualCase,
  loadCandidateEntities,
  loadManualCaseEntities,
  type ReviewEntity,
} from './case-entities.ts';
import {
  type LinkVerdict,
  NO_ANSWER,
  type ReleaseInput,
  type ReviewActor,
  type ReviewCase,
  type ReviewCasesInput,
  type ReviewCasesPage,
  type ReviewDecisionsPage,
  type ReviewEngine,
} from './engine.ts';
import { bareRecordId, type RecordLink } from './impact.ts';

// What everyone who reviews does with the queue, people and assistants alike.

const LOOKUP_PAGE_SIZE = 100;
const LOOKUP_MAX_PAGES = 50;
const BUSY_CLAIM_RETRY_DELAYS_MS = [500, 1000, 2000, 4000];

export const MANUAL_JOIN_REFUSED =
  'This instance cannot review two entities together. It needs a newer Vandrel version.';

/** The case's entities stayed locked for as long as the claim was tried. */
export class ReviewCaseBusyError extends Error {
  override readonly name = 'ReviewCaseBusyError';
  readonly caseId: string;
  constructor(caseId: string, options?: ErrorOptions) {
    super(
      `The entities of case ${caseId} are locked by another operation: an ingest, the decision just applied to a case of the same entity, or the claim of another reviewer. Try again in a moment, or take another case.`,
      options,
    );
    this.caseId = caseId;
  }
}

/** Whether the engine refused because an entity is locked. Only the words of its refusal arrive here. */
export function isEntityBusy(error: unknown): boolean {
  const text = messageOf(error);
  return text.includes('vandrel.entity_busy') || text.includes('vandrel.locked'); // the second from older engines
}

/** Two records that the engine doesn't join, whatever is decided. */
export interface RefusedJoin extends RecordLink {
  reason: 'contradiction' | 'rejection';
}

/** Whether a decision was refused because it would have joined records that stay apart. */
export function refusedJoin(error: unknown): RefusedJoin | null {
  const [, reason, a, b] = /vandrel\.(contradiction|rejection): "(.+)" and "(.+)" can't/.exec(messageOf(error)) ?? [];
  return reason && a && b ? { reason: reason as RefusedJoin['reason'], a, b } : null;
}

const listeners = new Set<() => void>();

/** Calls back after each case that was made, claimed, released or decided here. */
export function onReviewChanged(listener: () => void): () => void {
  listeners.add(listener);
  return () => void listeners.delete(listener);
}

export function notifyReviewChanged(): void {
  for (const listener of [...listeners]) listener();
}

export async function listReviewCases(
  engine: ReviewEngine,
  { status, cursor, limit }: ReviewCasesInput = {},
): Promise<ReviewCasesPage> {
  const page = await engine.listCases({
    ...(status && { status }),
    ...(cursor && { cursor }),
    ...(limit && { limit }),
  });
  if (!page) throw new Error(NO_ANSWER);
  return page;
}

/** Looks among the open cases, then among the claimed ones, or only among those of the given status. */
export async function findReviewCase(
  engine: ReviewEngine,
  caseId: string,
  statuses: readonly ReviewCase['status'][] = ['OPEN', 'CLAIMED'],
): Promise<ReviewCase | null> {
  for (const status of statuses) {
    let cursor: string | null | undefined;
    for (let page = 0; page < LOOKUP_MAX_PAGES; page++) {
      const { cases, nextCursor } = await listReviewCases(engine, {
        status,
        limit: LOOKUP_PAGE_SIZE,
        ...(cursor && { cursor }),
      });
      const found = cases.find(({ id }) => id === caseId);
      if (found) return found;
      if (!nextCursor) break;
      cursor = nextCursor;
    }
  }
  return null;
}

/** Decisions about any of the records: these keep their ids, while entities come and go. */
export async function listReviewDecisions(
  engine: ReviewEngine,
  { recordIds, limit, cursor }: { recordIds: readonly string[]; limit?: number; cursor?: string },
): Promise<ReviewDecisionsPage> {
  const recordIDs = [...new Set(recordIds.map(bareRecordId))].filter((id) => id !== '');
  if (recordIDs.length === 0) return { decisions: [], nextCursor: null };
  const page = await engine.listDecisions({ recordIDs, ...(limit && { limit }), ...(cursor && { cursor }) });
  return page ?? { decisions: [], nextCursor: null };
}

export interface CreateResult {
  caseId: string;
  /** False when such a case was waiting already. */
  created: boolean;
  status: ReviewCase['status'];
}

/** Puts an entity, or two that may belong together, into the queue. */
export async function createReviewCase(request: {
  engine: ReviewEngine;
  entityId: string;
  otherEntityId?: string | undefined;
}): Promise<CreateResult> {
  const { engine, entityId, otherEntityId } = request;
  if (otherEntityId && !engine.manualJoin) throw new Error(MANUAL_JOIN_REFUSED);
  const answer = await engine.createCase(entityId, otherEntityId);
  track('Review Case Created');
  if (!answer?.case) throw new Error('Opening a review returned no case.');
  notifyReviewChanged();
  return { caseId: answer.case.id, created: answer.created, status: answer.case.status };
}

export interface ClaimResult {
  claimed: boolean;
  /** Nothing was left to decide: the case is gone from the queue, and nothing is locked. */
  stale: boolean;
  entityId: string;
  candidateEntityIds: string[];
  lock: string;
}

/** The cases that are claimed here without a record, or not yet with one: nobody has left them behind. */
const unrecordedClaims = new Set<string>();

/**
 * Claims a case and locks its entities. Its links may have changed since it was listed: read it again among the claimed
 * ones before it is shown.
 */
export async function claimReviewCase(request: {
  engine: ReviewEngine;
  caseId: string;
  actor: ReviewActor;
  retryDelaysMs?: readonly number[];
  signal?: AbortSignal;
  /**
   * For jobs of many cases, which count themselves as a whole. On the local engine they leave no records of their locks:
   * to write one to the disk takes longer than to decide a case.
   */
  untracked?: boolean;
}): Promise<ClaimResult> {
  const { engine, caseId, untracked } = request;
  const isRecorded = !untracked || engine.kind === 'external';
  let staysClaimed = false;
  unrecordedClaims.add(caseId);
  try {
    const result = await claimAndRecord(request, isRecorded);
    staysClaimed = result.claimed;
    return result;
  } finally {
    if (isRecorded || !staysClaimed) unrecordedClaims.delete(caseId);
  }
}

async function claimAndRecord(
  request: Parameters<typeof claimReviewCase>[0],
  isRecorded: boolean,
): Promise<ClaimResult> {
  const { engine, caseId, actor, untracked } = request;
  const answer = await claimOnceFree(request);
  if (!answer) throw new Error('Claiming the case returned no answer.');
  const { entityID: entityId, candidateEntityIDs: candidateEntityIds, lock, stale } = answer;
  const result = { claimed: !stale, stale, entityId, candidateEntityIds: candidateEntityIds ?? [], lock };
  if (stale) return result;

  if (isRecorded) {
    await recordLock(engine, { caseId, entityId, ...(candidateEntityIds?.length && { candidateEntityIds }), lock });
  }
  if (!untracked) track('Review Case Claimed', { actor: actor.kind });
  notifyReviewChanged();
  return result;
}

async function recordLock(engine: ReviewEngine, record: ReviewLockRecord): Promise<void> {
  try {
    await vandrelBridge().review.addLock(engine.storageKey, record);
  } catch (error) {
    // Without the record nobody could free the lock any more, and imports would wait for it forever.
    await giveBackClaim({ ...record, engine, untracked: true }, '[review] could not release an unrecorded claim:');
    throw error;
  }
}

async function claimOnceFree({
  engine,
  caseId,
  actor,
  retryDelaysMs = BUSY_CLAIM_RETRY_DELAYS_MS,
  signal,
}: Parameters<typeof claimReviewCase>[0]) {
  for (let attempt = 0; ; attempt++) {
    try {
      return await engine.claimCase({ id: caseId, actor });
    } catch (error) {
      if (!isEntityBusy(error)) throw error;
      const delayMs = retryDelaysMs[attempt];
      if (delayMs !== undefined) await pause(delayMs, signal);
      if (delayMs === undefined || signal?.aborted) throw new ReviewCaseBusyError(caseId, { cause: error });
    }
  }
}

/** An abort ends it early. */
function pause(delayMs: number, signal?: AbortSignal): Promise<void> {
  return new Promise((resolve) => {
    if (signal?.aborted) return resolve();
    const end = () => {
      clearTimeout(timer);
      signal?.removeEventListener('abort', end);
      resolve();
    };
    const timer = setTimeout(end, delayMs);
    signal?.addEventListener('abort', end);
  });
}

type Claim = Pick<ReviewLockRecord, 'caseId'> & Partial<ReviewLockRecord>;

function releaseInput({ caseId, entityId, candidateEntityIds, lock }: Claim): ReleaseInput {
  return {
    id: caseId,
    ...(entityId && { entityID: entityId }),
    ...(candidateEntityIds?.length && { candidateEntityIDs: candidateEntityIds }),
    ...(lock && { lock }),
  };
}

type Release = Claim & { engine: ReviewEngine; untracked?: boolean };

/** Hands a claim back. What was locked is needed only where the engine may not know the case any more. */
export async function releaseReviewCase(request: Release): Promise<{ released: boolean }> {
  const { engine, caseId, lock, untracked } = request;
  const isRecorded = !unrecordedClaims.delete(caseId);
  const answer = await engine.releaseCase(releaseInput(request));
  if (isRecorded) await forgetLock(engine, caseId, lock);
  if (!untracked) track('Review Case Released');
  notifyReviewChanged();
  return { released: answer?.released ?? false };
}

/** Decides a case that was claimed here. Every link of it needs a verdict; other pairs of its entities may have one. */
export async function resolveReviewCase(request: {
  engine: ReviewEngine;
  caseId: string;
  verdicts: readonly LinkVerdict[];
  actor: ReviewActor;
  reason: string;
  /** Of the claim, if the caller knows it still. */
  lock?: string;
  untracked?: boolean;
}): Promise<{ triggered: boolean }> {
  const { engine, caseId, verdicts, actor, reason, untracked } = request;
  const lock = request.lock ?? (await recordedLock(engine, caseId))?.lock;
  if (!lock) throw new Error('This case is not claimed here. Claim it again before deciding it.');
  const answer = await engine.resolveCase({ id: caseId, verdicts, actor, reason, lock });
  // Nobody has to wait for the disk: the case is closed.
  if (!unrecordedClaims.delete(caseId)) void forgetLock(engine, caseId);
  if (!untracked) {
    const kept = verdicts.filter(({ keep }) => keep).length;
    const rejected = verdicts.length - kept;
    track('Review Case Resolved', { links: verdicts.length, kept, rejected, actor: actor.kind });
  }
  notifyReviewChanged();
  return { triggered: answer?.triggered ?? false };
}

async function recordedLock(engine: ReviewEngine, caseId: string): Promise<ReviewLockRecord | undefined> {
  const records = await vandrelBridge().review.listLocks(engine.storageKey);
  return records.find((record) => record.caseId === caseId);
}

/** A claim made since then under another lock keeps its record. */
async function forgetLock(engine: ReviewEngine, caseId: string, lock?: string): Promise<void> {
  try {
    if (lock && (await recordedLock(engine, caseId))?.lock !== lock) return;
    await vandrelBridge().review.removeLock(engine.storageKey, caseId);
  } catch (error) {
    // The engine has freed the case all the same, and refuses the old lock when it is released again.
    console.error('[review] could not forget a lock:', error);
  }
}

/** What nobody works on any more, while the engine hasn't taken it back: it was gone, say, or the disk full. */
const unreturnedClaims = new Set<Omit<Release, 'engine'> & { storageKey: string }>();

/** Hands back a claim that nobody works on any more: now or, after a failure that is only logged, later. */
export async function giveBackClaim({ engine, ...claim }: Release, failure: string): Promise<void> {
  try {
    await releaseReviewCase({ ...claim, engine });
  } catch (error) {
    console.error(failure, error);
    unreturnedClaims.add({ ...claim, storageKey: engine.storageKey });
  }
}

/** Tries again what the engine didn't take back. A case that was claimed anew since then has another lock. */
export async function returnClaims(engine: ReviewEngine): Promise<void> {
  for (const unreturned of [...unreturnedClaims]) {
    const { storageKey, ...claim } = unreturned;
    if (storageKey !== engine.storageKey) continue;
    unreturnedClaims.delete(unreturned);
    await giveBackClaim({ ...claim, engine }, '[review] could not release a claim yet:');
  }
}

/** Releases what an earlier run of the program left claimed. */
export async function releaseLeftLocks(engine: ReviewEngine, signal: AbortSignal): Promise<void> {
  for (const record of await vandrelBridge().review.listLocks(engine.storageKey)) {
    if (signal.aborted) return;
    // Meanwhile the user may have claimed the case again.
    if ((await recordedLock(engine, record.caseId))?.lock !== record.lock) continue;
    await giveBackClaim({ engine, ...record }, 'Failed to release a stale review lock:');
  }
}

/**
 * Releases what the engine holds in this name without a record: the program or the engine ended just as it was claimed, or
 * while many cases were decided.
 * An account may review the same instance from other computers; the local engine, only from here.
 */
export async function releaseUnrecordedClaims(
  engine: ReviewEngine,
  actor: ReviewActor,
  signal: AbortSignal,
): Promise<void> {
  if (engine.kind !== 'local') return;
  const { cases } = await listReviewCases(engine, { status: 'CLAIMED', limit: LOOKUP_PAGE_SIZE });
  for (const { id, claimedBy } of cases) {
    const isOwn = claimedBy?.id === actor.id || claimedBy?.id.endsWith(`/${actor.id}`); // or an assistant's for this person
    if (!isOwn || unrecordedClaims.has(id) || (await recordedLock(engine, id))) continue;
    if (signal.aborted) return;
    await releaseReviewCase({ engine, caseId: id });
  }
}

/** What the case is about now, found through its records; null when they are gone. */
export async function loadReviewEntity(engine: ReviewEngine, reviewCase: ReviewCase): Promise<ReviewEntity | null> {
  if (isManualCase(reviewCase)) {
    const [first, ...others] = (await loadManualCaseEntities(engine, reviewCase)) ?? [];
    if (!first) return null;
    return others.length > 0 ? combineCandidateEntities(first, others, reviewCase) : first;
  }
  const recordId = bareRecordId(reviewCase.recordIDs[0] ?? '');
  const entity = recordId ? await engine.entityByRecord(recordId) : null;
  if (!entity || !hasCandidateEntities(reviewCase)) return entity;
  return combineCandidateEntities(entity, await loadCandidateEntities(engine, reviewCase), reviewCase);
}
