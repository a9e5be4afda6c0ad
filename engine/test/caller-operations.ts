/*
 * Builds the GraphQL documents for one use case as plain text and gives them by operation name.
 * The selections that many documents share are put together first, from the address up to the
 * record and on to search results and whole entities, and then set into the texts. Nothing is
 * parsed here, so a misspelt field shows only when a document is checked against a schema. That
 * has to be the schema of the same use case, because the record fields differ.
 */
import type { UseCase } from '../src/record.ts';

/**
 * Names the seven fields of the schema's Address, and serves both the submitted and the normalized
 * address of a record.
 */
const address = '{street houseNumber postalCode city country lat lng}';
/**
 * A document that asks for a field its schema lacks is refused as a whole, so neither selection
 * would pass for the other use case. legalForm appears only under `normalized`, where the company
 * schema has it.
 */
const records: Record<UseCase, string> = {
  person: `{id source sourceID firstName lastName dateOfBirth email phone address ${address} recordedAt normalized {firstName lastName dateOfBirth email phone address ${address}}}`,
  company: `{id source sourceID companyName registrationNumber address ${address} recordedAt normalized {companyName legalForm registrationNumber address ${address}}}`,
};

/** Every document that the workbench, its console and its connections to self-run engines send, by operation name. */
export function callerOperations(useCase: UseCase): Record<string, string> {
  const record = records[useCase];
  // Goes with `search` alone, whose output has totalCount and a list of entities. For this
  // selection partsOfEntities gives hits, recordIDs and records: the last because more than the id
  // of a record is asked for.
  const found = `{ totalCount entities { id score hitScore hits records ${record} } }`;
  const entityInfo = '{ id recordIDs obsoleteRecordIDs }';
  const eventData = `data { entities ${entityInfo} obsoleteEntities ${entityInfo} }`;
  // Fits `entity` and `entityByRecord` alike, as both give an EntityOutput. It makes the engine
  // read edges, consistencyValues, recordIDs and records, while `duplicates` adds no part.
  const viewed = `{ entity { id edges duplicates consistencyValues { key value count } records ${record} } }`;
  // Shared by the distribution of sources and those of the fields below. Each of them has an
  // alias, such as `email: frequencyDistribution(field: "email", top: 1)`, because GraphQL refuses
  // one response name for the same field with different arguments.
  const frequency = '{ value frequency percentage }';
  const frequencies = {
    person: ['firstName', 'lastName', 'dateOfBirth', 'email', 'phone'],
    company: ['companyName', 'registrationNumber'],
  }[useCase].map((field) => `${field}: frequencyDistribution(field: "${field}", top: 1) ${frequency}`);
  // A new text has to start with the kind of operation, one space and a name, or the last line of
  // this function can't read its key. Names must differ even where the bodies are the same, as in
  // McpSubmit and BatchSubmit.
  const documents = [
    `subscription EntityEvents($after: Time) { entityEvents(after: $after) { type timestamp ${eventData} } }`,
    'query RecordEntities($cursor: String) { recordEntities(input: {cursor: $cursor, limit: 5000}) { timestamp nextCursor records { id entityID } } }',
    'query ReconcileEntityByRecord($id: ID!) { entityByRecord(input: {id: $id}) { entity { id records { id } } } }',
    `query DirectRecord($id: ID!) { entityByRecord(input: {id: $id}) { entity { id records ${record} } } }`,
    `mutation McpSubmit($input: SubmitInput!) { submit(input: $input) { recordsAdded records ${record} } }`,
    'mutation McpDisassemble($input: DisassembleInput!) { disassemble(input: $input) { triggered } }',
    `query McpSearch($input: SearchInput!) { search(input: $input) ${found} }`,
    `query McpEntity($id: ID!) { entity(input: {id: $id}) { entity { id edges duplicates records ${record} } } }`,
    'query AssemblyStatus { metrics { assemblyStatus { state estimatedTimeRemaining } } }',
    `mutation BatchSubmit($input: SubmitInput!) { submit(input: $input) { recordsAdded records ${record} } }`,
    'mutation Disassemble($input: DisassembleInput!) { disassemble(input: $input) { triggered } }',
    `query LookupSearch($input: SearchInput!) { search(input: $input) ${found} }`,
    `query RelatedEntities($input: SearchInput!) { search(input: $input) ${found} }`,
    'query RecentSearchCount($input: SearchInput!) { search(input: $input) { totalCount } }',
    `query ExploreEntity($id: ID!) { entity(input: {id: $id}) ${viewed} }`,
    `query ExploreEntityByRecord($id: ID!) { entityByRecord(input: {id: $id}) ${viewed} }`,
    'query ReviewCases($input: ReviewCasesInput) { reviewCases(input: $input) { openCount nextCursor cases { id status createdAt recordIDs entityID candidates { entityID deferred recordIDs links { a b rules { id score } } } claimedBy { kind id name } claimedAt } } }',
    'query ReviewDecisions($input: ReviewDecisionsInput!) { reviewDecisions(input: $input) { nextCursor decisions { id decidedAt reason actor { kind id name } verdicts { a b keep } } } }',
    'mutation CreateReviewCase($input: CreateReviewCaseInput!) { createReviewCase(input: $input) { created case { id status } } }',
    'mutation ClaimReviewCase($input: ClaimReviewCaseInput!) { claimReviewCase(input: $input) { entityID candidateEntityIDs lock stale } }',
    'mutation ReleaseReviewCase($input: ReleaseReviewCaseInput!) { releaseReviewCase(input: $input) { released } }',
    'mutation ResolveReviewCase($input: ResolveReviewCaseInput!) { resolveReviewCase(input: $input) { triggered } }',
    `query ReviewEntityByRecord($id: ID!) { entityByRecord(input: {id: $id}) { entity { id edges records ${record} } } }`,
    `query EntityById($id: ID!) { entity(input: {id: $id}) { entity { id records ${record} } } }`,
    `query RecordInsights($id: ID!) { entity(input: {id: $id}) { entity { id recordInsights { count sources: frequencyDistribution(field: "source") ${frequency} ${frequencies.join(' ')} address: newest(field: "recordedAt") { address { street houseNumber postalCode city country } } } } } }`,
    `query SearchPeople($params: SearchParams!, $pageSize: Int) { search(input: {parameters: $params, pageSize: $pageSize}) { totalCount entities { id hitScore records ${record} } } }`,
    `query EntityByRecord($recordId: ID!) { entityByRecord(input: {id: $recordId}) { entity { id records ${record} } } }`,
    `mutation SubmitPreview($records: [RecordInput!]!) { submitWithPreview(input: {dryRun: true, records: $records}) { entities { id records ${record} } } }`,
    `query EntityStreamEvents($limit: Int!) { entityStreamEvents(input: {limit: $limit}) { events { ackToken type timestamp url ${eventData} } } }`,
    'mutation AcknowledgeEntityStreamEvents($ackTokens: [ID!]!) { acknowledgeEntityStreamEvents(input: {ackTokens: $ackTokens}) { acknowledged invalidAckTokens } }',
    `query AmbletExternalSearch($parameters: SearchParams!, $page: Int, $pageSize: Int, $searchRules: String) { search(input: {parameters: $parameters, page: $page, pageSize: $pageSize, searchRules: $searchRules}) ${found} }`,
    `query AmbletExternalEntity($id: ID!) { entity(input: {id: $id}) ${viewed} }`,
    `query AmbletExternalEntityByRecord($id: ID!) { entityByRecord(input: {id: $id}) ${viewed} }`,
    'mutation AmbletExternalSubmit($input: SubmitInput!) { submit(input: $input) { recordsAdded } }',
    'mutation AmbletExternalDisassemble($input: DisassembleInput!) { disassemble(input: $input) { triggered } }',
  ];
  // Takes the second word as the key: `query EntityById($id: ID!)` is kept under EntityById. A
  // text without a name gives no match and throws here, while a repeated name would silently
  // replace the earlier document.
  return Object.fromEntries(documents.map((text) => [/^\w+ (\w+)/.exec(text)![1], text]));
}
