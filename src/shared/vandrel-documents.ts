// Every operation that the program itself sends to a local engine. A use case's documents differ in its record fields.

const ADDRESS = 'address { street houseNumber postalCode city country lat lng }';

const RECORD_SELECTIONS = {
  person: `id source sourceID firstName lastName dateOfBirth email phone ${ADDRESS} recordedAt
    normalized { firstName lastName dateOfBirth email phone ${ADDRESS} }`,
  company: `id source sourceID companyName registrationNumber ${ADDRESS} recordedAt
    normalized { companyName legalForm registrationNumber ${ADDRESS} }`,
};

/** What is read of a record. */
export function recordSelectionFor(useCaseId: string): string {
  return RECORD_SELECTIONS[useCaseId === 'company' ? 'company' : 'person'];
}

const ENTITY_INFO = '{ id recordIDs obsoleteRecordIDs }';

/** `after` is the time of the last event that is known: all later ones come first. */
export const ENTITY_EVENTS_SUBSCRIPTION = `subscription EntityEvents($after: Time) {
  entityEvents(after: $after) { type timestamp data { entities ${ENTITY_INFO} obsoleteEntities ${ENTITY_INFO} } }
}`;

export const ENTITY_BY_RECORD_MINIMAL = `query ReconcileEntityByRecord($id: ID!) {
  entityByRecord(input: { id: $id }) { entity { id records { id } } }
}`;

export const ENTITY_ID_QUERY = `query LivingEntity($id: ID!) {
  entity(input: { id: $id }) { entity { id } }
}`;

export const entityByRecordFullQuery = (useCaseId: string) => `query DirectRecord($id: ID!) {
  entityByRecord(input: { id: $id }) { entity { id records { ${recordSelectionFor(useCaseId)} } } }
}`;

export const RECORD_ENTITIES_QUERY = `query RecordEntities($cursor: String) {
  recordEntities(input: { cursor: $cursor, limit: 5000 }) { timestamp nextCursor records { id entityID } }
}`;

/** Asks the same of many ids in one request: answer `a0` is for `$id0`. */
function askForEach(name: string, count: number, ask: (id: string) => string): string {
  const numbers = Array.from({ length: count }, (_, number) => number);
  const variables = numbers.map((number) => `$id${number}: ID!`).join(' ');
  return `query ${name}(${variables}) {\n${numbers.map((number) => `a${number}: ${ask(`$id${number}`)}`).join('\n')}\n}`;
}

export const entityRecordsQuery = (count: number, useCaseId: string) =>
  `${askForEach('DirectEntities', count, (id) => `entity(input: { id: ${id} }) { entity { id records { ...Fields } } }`)}
fragment Fields on Record { ${recordSelectionFor(useCaseId)} }`;

export const entitySizesQuery = (count: number) =>
  askForEach('EntitySizes', count, (id) => `entity(input: { id: ${id} }) { entity { records { id } } }`);

/** By its own id, or by that of one of its records. */
export const entityQuery = (field: 'entity' | 'entityByRecord', useCaseId: string) => `query ReadEntity($id: ID!) {
  found: ${field}(input: { id: $id }) {
    entity {
      id edges duplicates consistencyValues { key value count }
      records { ${recordSelectionFor(useCaseId)} }
    }
  }
}`;

export const searchQuery = (useCaseId: string) => `query Search($input: SearchInput!) {
  search(input: $input) {
    totalCount
    entities { id score hitScore hits records { ${recordSelectionFor(useCaseId)} } }
  }
}`;

export const SEARCH_COUNT_QUERY = `query RecentSearchCount($input: SearchInput!) {
  search(input: $input) { totalCount }
}`;

const submit = (name: string) => (useCaseId: string) =>
  `mutation ${name}($input: SubmitInput!) {
  submit(input: $input) { recordsAdded records { ${recordSelectionFor(useCaseId)} } }
}`;

/** Records sent in one submission are joined whatever the rules say: callers send each alone. */
export const submitMutation = submit('McpSubmit');
export const batchSubmitMutation = submit('BatchSubmit');

const disassemble = (name: string) => `mutation ${name}($input: DisassembleInput!) {
  disassemble(input: $input) { triggered }
}`;

/** Removes records; entities fall apart where nothing else holds them together. */
export const DISASSEMBLE_MUTATION_STRING = disassemble('McpDisassemble');
export const DISASSEMBLE_DATASET_STRING = disassemble('Disassemble');
