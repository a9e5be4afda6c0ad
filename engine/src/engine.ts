import type { MessagePort } from 'node:worker_threads';
import type { RuleBook } from './matching/rule-book.ts';
import type { PreparedRecord } from './prepared-record.ts';
import type { NormalizedContent, RecordContent, SearchParameters } from './record.ts';

export interface EngineOptions {
  dataDir: string;
  ruleBook: RuleBook;
  /** Live records of all other local profiles. */
  otherRecords: number;
  /** Whether requests have come that can't be seen before the work at hand ends: their callers wait. */
  isCalled?: () => boolean;
  /** To a thread that reads the values of records before they are needed. */
  reading?: MessagePort;
  /** Called when records can't be linked or read any more. All that was answered is in the file: end the process. */
  onFailure: (error: unknown) => void;
}

/** Everything that the GraphQL server asks of the engine. Inputs are checked at the border; what only the store can know is refused here. */
export interface Engine {
  /** Settles when entities can be read and followed: users see them before the index is filled. */
  readonly placed: Promise<void>;
  /** Settles when the store is in memory; every other operation but introspection waits for it. */
  readonly loaded: Promise<void>;
  entity(id: string, parts: readonly EntityPart[]): EntityView | null;
  entityByRecord(recordID: string, parts: readonly EntityPart[]): EntityView | null;
  /** Which entity each record is in, from a place in the list on. A record that changes meanwhile comes again at its end. */
  recordEntities(from: number, limit: number): RecordEntities;
  search(parameters: SearchParameters, options: SearchOptions): SearchResult;
  assemblyStatus(): { state: 'READY' | 'IN_PROGRESS'; estimatedTimeRemaining: number | null };
  submit(records: readonly PreparedRecord[]): Promise<{ recordsAdded: number }>;
  submitWithPreview(
    records: readonly PreparedRecord[],
    dryRun: boolean,
    parts: readonly EntityPart[],
  ): Promise<EntityView[]>;
  disassemble(recordIDs: readonly string[], meta: { user?: string; reason?: string }): Promise<{ triggered: boolean }>;
  reviewCases(query: { status: 'OPEN' | 'CLAIMED'; cursor: string | null; limit: number }): ReviewCasePage;
  reviewDecisions(query: { recordIDs: readonly string[]; cursor: string | null; limit: number }): ReviewDecisionPage;
  createReviewCase(entityID: string, otherEntityID: string | null): Promise<{ created: boolean; case: ReviewCase }>;
  claimReviewCase(id: string, actor: ReviewActor): Promise<Claim>;
  releaseReviewCase(id: string, lock: string | null): Promise<{ released: boolean }>;
  resolveReviewCase(resolution: Resolution): Promise<{ triggered: boolean }>;
  entityStreamEvents(limit: number): Promise<LoggedEvent[]>;
  acknowledgeEntityStreamEvents(
    ackTokens: readonly string[],
  ): Promise<{ acknowledged: number; invalidAckTokens: string[] }>;
  /** Events in their order, after their commit: those later than `after`, or with null those from now on. */
  subscribe(onEvent: (event: EntityEvent) => void, after: string | null): () => void;
  /** Commits the step under way and closes the store. */
  close(): Promise<void>;
}

/** A refusal whose message is meant for the caller. Every other error is answered as "internal error". */
export class EngineError extends Error {
  override readonly name = 'EngineError';
}

export interface RecordView extends RecordContent {
  normalized: NormalizedContent;
}

/** What an answer shows of its entities beside their ids. Nothing else is read: an entity may have thousands of records. */
export type EntityPart = 'recordIDs' | 'records' | 'edges' | 'consistencyValues' | 'hits';

/** A `RecordView` as it is stored: texts are faster to hand over than what they say. */
export interface RecordTexts {
  content: string;
  normalized: string;
}

export interface EntityView {
  id: string;
  records: { id: string; texts?: RecordTexts }[];
  /** recordA:recordB:rule */
  edges: string[];
  consistencyValues: { key: string; value: string; count: number }[] | null;
  score?: number;
  hitScore?: number;
  hits?: Record<string, readonly string[]>;
}

export interface RecordEntities {
  records: { id: string; entityID: string }[];
  /** Where the list goes on. */
  next: number | null;
  /** Of the last event that the answer takes into account. */
  timestamp: string;
}

export interface SearchOptions {
  page: number;
  /** 0: only the total count is wanted, for which nothing has to be ranked. */
  pageSize: number;
  searchRules: string;
  parts: readonly EntityPart[];
}

export interface SearchResult {
  totalCount: number;
  entities: EntityView[];
}

export interface EntityInfo {
  id: string;
  recordIDs: string[];
  obsoleteRecordIDs: string[];
}

export interface EntityEvent {
  type: 'CREATE' | 'UPDATE' | 'MERGE' | 'SPLIT' | 'DELETE';
  timestamp: string;
  data: { entities: EntityInfo[]; obsoleteEntities: EntityInfo[] };
}

export interface LoggedEvent extends EntityEvent {
  ackToken: string;
}

export interface ReviewActor {
  kind: 'HUMAN' | 'AGENT' | 'PROCESS';
  id: string;
  name: string;
}

export interface ReviewCase {
  id: string;
  status: 'OPEN' | 'CLAIMED';
  createdAt: string;
  recordIDs: string[];
  entityID: string;
  candidates: ReviewCandidate[];
  /** Records of its entities that can't be one party: a decision that would join them is refused. */
  exclusions: { a: string; b: string }[];
  /** Links within its entities that other open cases ask about: they hold nobody together whom its decision parts. */
  openLinks: { a: string; b: string }[];
  claimedBy: ReviewActor | null;
  claimedAt: string | null;
}

export interface ReviewCandidate {
  entityID: string;
  deferred: boolean;
  recordIDs: string[];
  links: { a: string; b: string; rules: { id: string; score: number }[] }[];
}

export interface ReviewCasePage {
  openCount: number;
  nextCursor: string | null;
  cases: ReviewCase[];
}

export interface LinkVerdict {
  a: string;
  b: string;
  keep: boolean;
}

export interface ReviewDecisionPage {
  nextCursor: string | null;
  decisions: { id: string; decidedAt: string; reason: string | null; actor: ReviewActor; verdicts: LinkVerdict[] }[];
}

export interface Claim {
  entityID: string;
  candidateEntityIDs: string[];
  lock: string;
  stale: boolean;
}

export interface Resolution {
  id: string;
  lock: string;
  verdicts: readonly LinkVerdict[];
  actor: ReviewActor;
  reason: string | null;
}
