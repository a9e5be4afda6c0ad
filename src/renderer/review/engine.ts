import type { LocalEngine } from '../../shared/entity-engine.ts';
import type { ReviewOperation } from '../../shared/ipc-contracts/external.ts';
import { externalProfileStorageKey } from '../../shared/profile-ids.ts';
import type { Entity } from '../../shared/record-fields.ts';
import { FULL_SURFACE, reviewDocuments } from '../../shared/review-query.ts';
import type { RuleSummary } from '../../shared/rules.ts';
import { isUseCaseId, type SchemaConfig } from '../../shared/use-cases.ts';
import { recordSelectionFor } from '../../shared/vandrel-documents.ts';
import { toDescriptions } from '../connection/pseudo-rules.ts';
import { vandrelBridge } from '../lib/bridge.ts';
import { ipcErrorMessage } from '../lib/ipc-error-message.ts';
import type { RecordLink } from './impact.ts';

export const NO_ANSWER = 'The review queue returned no answer.';

/** Someone who reviews. The id tells accounts, installations and assistants apart, and is read by nobody. */
export interface ReviewActor {
  kind: 'HUMAN' | 'AGENT' | 'PROCESS';
  id: string;
  name: string;
}

export interface ReviewLink {
  a: string;
  b: string;
  rules: { id: string; score: number }[];
}

export interface ReviewCandidate {
  entityID: string;
  /** The engine holds the join back until someone decides. Older engines know no such joins. */
  deferred?: boolean;
  /** Filled on the other entity of a case that was made by hand for two. */
  recordIDs?: string[];
  links: ReviewLink[];
}

/** Links that may be wrong. Record ids may carry a version, "r1:2". */
export interface ReviewCase {
  id: string;
  status: 'OPEN' | 'CLAIMED';
  createdAt: string;
  recordIDs: string[];
  /** Where the records were when the case was raised: find the entity through them. */
  entityID: string;
  candidates: ReviewCandidate[];
  /** Records that can't be one party: a decision that would join them is refused. Older engines don't tell. */
  exclusions?: RecordLink[];
  /** Links that other open cases ask about: no decision leaves records together by these alone. Older engines don't tell. */
  openLinks?: RecordLink[];
  claimedBy?: ReviewActor | null;
  claimedAt?: string | null;
}

/** Whether two records belong together. */
export interface LinkVerdict {
  a: string;
  b: string;
  keep: boolean;
}

export interface ReviewDecision {
  id: string;
  decidedAt: string;
  reason?: string | null;
  actor: ReviewActor;
  verdicts: LinkVerdict[];
}

export interface ReviewCasesInput {
  status?: ReviewCase['status'];
  cursor?: string;
  limit?: number;
}

export interface ReviewCasesPage {
  /** In the whole queue. */
  openCount: number;
  nextCursor?: string | null;
  /** The oldest first. */
  cases: ReviewCase[];
}

export interface ReviewDecisionsInput {
  recordIDs: string[];
  cursor?: string;
  limit?: number;
}

export interface ReviewDecisionsPage {
  nextCursor?: string | null;
  /** The newest first. */
  decisions: ReviewDecision[];
}

export interface CreateAnswer {
  /** False when such a case was waiting already. */
  created: boolean;
  case?: Pick<ReviewCase, 'id' | 'status'> | null;
}

export interface ClaimAnswer {
  entityID: string;
  /** Further entities that were locked. */
  candidateEntityIDs?: string[];
  /** Proves the claim. */
  lock: string;
  /** Nothing is left to decide, and nothing was locked. */
  stale: boolean;
}

export interface ReleaseInput {
  id: string;
  entityID?: string;
  candidateEntityIDs?: string[];
  lock?: string;
}

export interface ResolveInput {
  id: string;
  verdicts: readonly LinkVerdict[];
  actor: ReviewActor;
  reason: string;
  lock: string;
}

/** The review queue of whatever is connected. Each call is one request; what the engine refuses, rejects with its words. */
export interface ReviewEngine {
  kind: 'local' | 'external';
  /** Of the connection: the locks of claimed cases are kept under it. */
  storageKey: string;
  config: SchemaConfig;
  /** Whether it makes cases for two entities. */
  manualJoin: boolean;
  listCases(input: ReviewCasesInput): Promise<ReviewCasesPage | null>;
  listDecisions(input: ReviewDecisionsInput): Promise<ReviewDecisionsPage | null>;
  createCase(entityId: string, otherEntityId?: string): Promise<CreateAnswer | null>;
  claimCase(input: { id: string; actor: ReviewActor }): Promise<ClaimAnswer | null>;
  releaseCase(input: ReleaseInput): Promise<{ released: boolean } | null>;
  resolveCase(input: ResolveInput): Promise<{ triggered: boolean } | null>;
  /** The entity that holds the record now, as the engine knows it when asked. */
  entityByRecord(recordId: string): Promise<Entity | null>;
  /** What the rules mean, by their ids. Never fails. */
  ruleDescriptions(): Promise<ReadonlyMap<string, string>>;
}

/** Engines that make no cases for two entities refuse an input that names a second one, even an empty one. */
export function createInput(entityId: string, otherEntityId?: string): { entityID: string; otherEntityID?: string } {
  return { entityID: entityId, ...(otherEntityId && { otherEntityID: otherEntityId }) };
}

type Ask = <Answer>(operation: ReviewOperation, input: object) => Promise<Answer | null>;

const ANSWER_FIELDS: { readonly [Operation in ReviewOperation]: string } = {
  cases: 'reviewCases',
  decisions: 'reviewDecisions',
  create: 'createReviewCase',
  claim: 'claimReviewCase',
  release: 'releaseReviewCase',
  resolve: 'resolveReviewCase',
};

function operationsThrough(ask: Ask) {
  return {
    listCases: (input) => ask('cases', input),
    listDecisions: (input) => ask('decisions', input),
    createCase: (entityId, otherEntityId) => ask('create', createInput(entityId, otherEntityId)),
    claimCase: (input) => ask('claim', input),
    releaseCase: (input) => ask('release', input),
    resolveCase: (input) => ask('resolve', input),
  } satisfies Partial<ReviewEngine>;
}

const DOCUMENTS = reviewDocuments(FULL_SURFACE);

export function createLocalReviewEngine(
  engine: LocalEngine,
  profileId: string,
  useCaseId: string,
  config: SchemaConfig,
): ReviewEngine {
  const entityDocument = `query ReviewEntityByRecord($id: ID!) {
    entityByRecord(input: { id: $id }) { entity { id edges records { ${recordSelectionFor(useCaseId)} } } }
  }`;
  return {
    kind: 'local',
    storageKey: profileId,
    config,
    manualJoin: true,
    ...operationsThrough(async <Answer>(operation: ReviewOperation, input: object) => {
      const data = await engine.ask<{ [field: string]: Answer | null }>(DOCUMENTS[operation], { input });
      return data[ANSWER_FIELDS[operation]] ?? null;
    }),
    async entityByRecord(id) {
      type Found = { entityByRecord: { entity: Entity | null } | null };
      return (await engine.ask<Found>(entityDocument, { id })).entityByRecord?.entity ?? null;
    },
    async ruleDescriptions() {
      if (!isUseCaseId(useCaseId)) return new Map();
      return toDescriptions(
        await vandrelBridge()
          .useCaseRules.get(useCaseId)
          .catch(() => null),
      );
    },
  };
}

export function createExternalReviewEngine(
  instanceId: string,
  config: SchemaConfig,
  rules: readonly RuleSummary[] | undefined,
  manualJoin: boolean,
): ReviewEngine {
  const { external } = vandrelBridge();
  const ask: Ask = async <Answer>(op: ReviewOperation, input: object) => {
    const data = await external.review({ instanceId, op, input: { ...input } }).catch(rejectPlainly);
    return (data[ANSWER_FIELDS[op]] ?? null) as Answer | null;
  };
  return {
    kind: 'external',
    storageKey: externalProfileStorageKey(instanceId),
    config,
    manualJoin,
    ...operationsThrough(ask),
    async entityByRecord(recordId) {
      const entity = await external.entityByRecord(recordId, instanceId).catch(rejectPlainly);
      return entity && { id: entity.id, records: entity.records, edges: entity.edges };
    },
    ruleDescriptions: async () => toDescriptions(rules),
  };
}

function rejectPlainly(error: unknown): never {
  throw new Error(ipcErrorMessage(error), { cause: error });
}
