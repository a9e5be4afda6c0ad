/*
 * Keeps the GraphQL schema as text and turns it into a schema object for one use case. One text
 * holds what both use cases share: the root operations with their inputs and outputs, entities,
 * events, reviews and addresses. A second, picked by use case, adds the four types that describe a
 * record. Neither half stands alone: the shared text refers to Record, RecordInput and
 * SearchParams, and the other refers back to Time, Address and the address inputs, so schemaOf
 * joins them before parsing. A type defined in both halves makes the build fail. The quoted texts
 * are GraphQL descriptions, which callers can read through introspection.
 */
import { buildSchema, type GraphQLSchema } from 'graphql';
import type { UseCase } from '../record.ts';

/**
 * An exclamation mark on an output reaches beyond its own field: when resolving it fails, the null
 * climbs to the nearest member that may be null. A failing `normalized` under `entity` stops at
 * EntityOutput.entity, which then reads null as for an unknown id, but with an entry in the
 * errors; under `search` nothing on the way may be null, so the whole data is lost. A default such
 * as `limit: Int = 1000` fills in only a member that is left out. An explicit null arrives as
 * null, which numberBetween replaces with its own default.
 */
const common = `
"any JSON value"
scalar JSON

"instant, RFC 3339"
scalar Time

"number, or text that reads as a number; empty text counts as absent"
scalar Coordinate

type Query {
  entity(input: EntityInput!): EntityOutput!
  entityByRecord(input: EntityByRecordInput!): EntityOutput!
  "which entity each record is in; one that changes while the pages are read may come twice, and the later answer holds"
  recordEntities(input: RecordEntitiesInput): RecordEntitiesOutput!
  search(input: SearchInput!): SearchOutput!
  metrics: Metrics!
  reviewCases(input: ReviewCasesInput): ReviewCasesOutput!
  reviewDecisions(input: ReviewDecisionsInput!): ReviewDecisionsOutput!
  entityStreamEvents(input: EntityStreamEventsInput!): EntityStreamEventsOutput!
}

type Mutation {
  submit(input: SubmitInput!): SubmitOutput!
  submitWithPreview(input: SubmitWithPreviewInput!): SubmitWithPreviewOutput!
  disassemble(input: DisassembleInput!): DisassembleOutput!
  createReviewCase(input: CreateReviewCaseInput!): CreateReviewCaseOutput!
  claimReviewCase(input: ClaimReviewCaseInput!): ClaimReviewCaseOutput!
  releaseReviewCase(input: ReleaseReviewCaseInput!): ReleaseReviewCaseOutput!
  resolveReviewCase(input: ResolveReviewCaseInput!): ResolveReviewCaseOutput!
  acknowledgeEntityStreamEvents(input: AcknowledgeEntityStreamEventsInput!): AcknowledgeEntityStreamEventsOutput!
}

type Subscription {
  "after: the timestamp of the last event that is known, to get all later ones first; refused when some are not kept any more"
  entityEvents(after: Time): EntityEvent!
}

input EntityInput {
  id: ID!
}

input EntityByRecordInput {
  id: ID!
}

type EntityOutput {
  "null: unknown id"
  entity: Entity
}

input RecordEntitiesInput {
  cursor: String
  limit: Int = 1000
}

type RecordEntitiesOutput {
  "of the last event that this answer takes into account"
  timestamp: Time!
  nextCursor: String
  records: [RecordEntity!]!
}

type RecordEntity {
  id: ID!
  entityID: ID!
}

type Entity {
  id: ID!
  records: [Record!]!
  "recordA:recordB:rule, one text for each rule"
  edges: [String!]!
  "group:recordID or recordID -> record ids; always {} here"
  duplicates: JSON!
  "null: the configuration has no consistency rules"
  consistencyValues: [ConsistencyValue!]
  recordInsights: RecordInsights!
  "search answers only"
  score: Float
  "search answers only, 0 to 1"
  hitScore: Float
  "search answers only: record id -> rule ids"
  hits: JSON
}

type ConsistencyValue {
  key: String!
  value: String!
  count: Int!
}

type RecordInsights {
  count(filter: [FilterCondition!]): Int!
  frequencyDistribution(field: String!, top: Int, filter: [FilterCondition!]): [Frequency!]!
  newest(field: String!, filter: [FilterCondition!]): Record
  first(sort: [SortCriteria!], filter: [FilterCondition!]): Record
}

type Frequency {
  value: String!
  frequency: Int!
  "0 to 100, of the records that have a value"
  percentage: Float!
}

input FilterCondition {
  field: String!
  equals: String!
}

input SortCriteria {
  field: String!
  descending: Boolean = false
}

input SearchInput {
  parameters: SearchParams!
  page: Int = 1
  pageSize: Int = 20
  searchRules: String = "default"
}

type SearchOutput {
  totalCount: Int!
  entities: [Entity!]!
}

type Metrics {
  assemblyStatus: AssemblyStatus!
}

type AssemblyStatus {
  state: AssemblyState!
  "minutes"
  estimatedTimeRemaining: Float
}

enum AssemblyState {
  READY
  IN_PROGRESS
}

input SubmitInput {
  records: [RecordInput!]!
}

type SubmitOutput {
  "records that the store did not hold before"
  recordsAdded: Int!
  records: [Record!]!
}

input SubmitWithPreviewInput {
  records: [RecordInput!]!
  dryRun: Boolean = false
}

type SubmitWithPreviewOutput {
  entities: [Entity!]!
}

input DisassembleInput {
  recordIDs: [ID!]!
  meta: MetaInput
}

input MetaInput {
  user: String
  reason: String
}

type DisassembleOutput {
  triggered: Boolean!
}

enum EntityEventType {
  CREATE
  UPDATE
  MERGE
  SPLIT
  DELETE
  "never sent by this engine"
  OFFLOAD
}

type EntityEvent {
  type: EntityEventType!
  timestamp: Time!
  data: EntityEventData!
}

type EntityEventData {
  entities: [EntityInfo!]!
  obsoleteEntities: [EntityInfo!]!
}

type EntityInfo {
  id: ID!
  recordIDs: [ID!]!
  obsoleteRecordIDs: [ID!]!
}

input EntityStreamEventsInput {
  limit: Int = 10
}

type EntityStreamEventsOutput {
  events: [EntityStreamEvent!]!
}

type EntityStreamEvent {
  ackToken: ID!
  type: EntityEventType!
  timestamp: Time!
  "always null here"
  url: String
  data: EntityEventData
}

input AcknowledgeEntityStreamEventsInput {
  ackTokens: [ID!]!
}

type AcknowledgeEntityStreamEventsOutput {
  acknowledged: Int!
  invalidAckTokens: [ID!]!
}

enum ReviewCaseStatus {
  OPEN
  CLAIMED
}

enum ReviewActorKind {
  HUMAN
  AGENT
  PROCESS
}

type ReviewActor {
  kind: ReviewActorKind!
  id: ID!
  name: String!
}

input ReviewActorInput {
  kind: ReviewActorKind!
  id: ID!
  name: String!
}

input ReviewCasesInput {
  status: ReviewCaseStatus = OPEN
  cursor: String
  limit: Int = 50
}

type ReviewCasesOutput {
  openCount: Int!
  nextCursor: String
  cases: [ReviewCase!]!
}

type ReviewCase {
  id: ID!
  status: ReviewCaseStatus!
  createdAt: Time!
  recordIDs: [ID!]!
  entityID: ID!
  candidates: [ReviewCandidate!]!
  "records that can't be one party: a decision that would join them is refused"
  exclusions: [RecordPair!]!
  "links within its entities that other open cases ask about: they hold nobody together whom this one's decision parts"
  openLinks: [RecordPair!]!
  claimedBy: ReviewActor
  claimedAt: Time
}

type RecordPair {
  a: ID!
  b: ID!
}

type ReviewCandidate {
  entityID: ID!
  deferred: Boolean!
  recordIDs: [ID!]!
  links: [ReviewLink!]!
}

type ReviewLink {
  a: ID!
  b: ID!
  rules: [ReviewRule!]!
}

type ReviewRule {
  id: ID!
  score: Float!
}

input ReviewDecisionsInput {
  recordIDs: [ID!]!
  cursor: String
  limit: Int = 50
}

type ReviewDecisionsOutput {
  nextCursor: String
  decisions: [ReviewDecision!]!
}

type ReviewDecision {
  id: ID!
  decidedAt: Time!
  reason: String
  actor: ReviewActor!
  verdicts: [LinkVerdict!]!
}

type LinkVerdict {
  a: ID!
  b: ID!
  keep: Boolean!
}

input LinkVerdictInput {
  a: ID!
  b: ID!
  keep: Boolean!
}

input CreateReviewCaseInput {
  entityID: ID!
  otherEntityID: ID
}

type CreateReviewCaseOutput {
  created: Boolean!
  case: ReviewCase!
}

input ClaimReviewCaseInput {
  id: ID!
  actor: ReviewActorInput!
}

type ClaimReviewCaseOutput {
  entityID: ID!
  candidateEntityIDs: [ID!]!
  lock: String!
  stale: Boolean!
}

input ReleaseReviewCaseInput {
  id: ID!
  entityID: ID
  candidateEntityIDs: [ID!]
  lock: String
}

type ReleaseReviewCaseOutput {
  released: Boolean!
}

input ResolveReviewCaseInput {
  id: ID!
  verdicts: [LinkVerdictInput!]!
  actor: ReviewActorInput!
  reason: String
  lock: String!
}

type ResolveReviewCaseOutput {
  triggered: Boolean!
}

type Address {
  street: String
  houseNumber: String
  postalCode: String
  city: String
  country: String
  lat: Float
  lng: Float
}

input RecordAddressInput {
  street: String
  houseNumber: String
  postalCode: String
  city: String
  country: String
  lat: Coordinate
  lng: Coordinate
}

input AddressInput {
  street: String
  houseNumber: String
  postalCode: String
  city: String
  country: String
}
`;

/**
 * The two texts differ in more than names. A person's address is required in records, submissions
 * and searches, while a company's may be absent: `{id, source}` is a complete RecordInput for a
 * company, but lacks the address for a person. legalForm stands only in the company's
 * NormalizedRecord, so it can be read, but a submission that carries it is refused for an unknown
 * field. Coordinates can be submitted but not searched for, as AddressInput has no lat or lng.
 * Record, RecordInput and SearchParams must keep their names in either text, because the shared
 * part refers to them.
 */
const byUseCase: Record<UseCase, string> = {
  person: `
type Record {
  id: ID!
  source: String!
  sourceID: String
  firstName: String
  lastName: String
  dateOfBirth: String
  email: String
  phone: String
  address: Address!
  recordedAt: Time
  normalized: NormalizedRecord!
}

type NormalizedRecord {
  firstName: String
  lastName: String
  dateOfBirth: String
  email: String
  phone: String
  address: Address!
}

input RecordInput {
  id: ID!
  source: String!
  sourceID: String
  firstName: String
  lastName: String
  dateOfBirth: String
  email: String
  phone: String
  address: RecordAddressInput!
  recordedAt: Time
}

input SearchParams {
  source: String!
  sourceID: String
  firstName: String
  lastName: String
  dateOfBirth: String
  email: String
  phone: String
  address: AddressInput!
}
`,
  company: `
type Record {
  id: ID!
  source: String!
  sourceID: String
  companyName: String
  registrationNumber: String
  address: Address
  recordedAt: Time
  normalized: NormalizedRecord!
}

type NormalizedRecord {
  companyName: String
  legalForm: String
  registrationNumber: String
  address: Address
}

input RecordInput {
  id: ID!
  source: String!
  sourceID: String
  companyName: String
  registrationNumber: String
  address: RecordAddressInput
  recordedAt: Time
}

input SearchParams {
  source: String!
  sourceID: String
  companyName: String
  registrationNumber: String
  address: AddressInput
}
`,
};

/** The order of types and members is what the console's schema view shows and what other deployments derive documents from. */
export function schemaOf(useCase: UseCase): GraphQLSchema {
  // buildSchema parses and checks the joined text; it throws on a syntax error, a type named twice
  // or a type that is not defined. It gives the fields no resolvers, and the scalars JSON, Time
  // and Coordinate take values as they come: what their descriptions say of RFC 3339 or of numbers
  // in text holds only once coercion is attached to the result. Each call makes new type objects,
  // and graphql-js tells types apart by identity, so whatever works together needs the schema of
  // one call. The server thread calls this once and hands the same object to its operations and
  // its service.
  return buildSchema(common + byUseCase[useCase]);
}
