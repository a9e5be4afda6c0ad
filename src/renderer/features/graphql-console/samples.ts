/*
 * Supplies the example queries of the console, each with variables that fit it. `getSamples` fills
 * fixed templates with the texts of a use case, while `getExternalSamples` has its documents built
 * from the schema of an instance. Both take their record insights from `buildRecordInsightsQuery`,
 * and share the placeholders and some comments. A document is finished by `explained`, which puts
 * the comment on top; the record insights bring their own. Values for the variables are kept as
 * objects until `json` writes them out.
 */
import { parse, print } from 'graphql';
import {
  buildEntityByRecordQuery,
  buildEntityQuery,
  buildSearchQuery,
  buildSearchVariables,
  setPathCopying,
} from '../../../shared/external-query.ts';
import type { ExternalSchema } from '../../../shared/external-schema/external-schema.ts';
import { type FieldDef, getUseCaseConfig, type UseCaseId } from '../../../shared/use-cases.ts';
import { DEFAULT_SOURCE } from '../../../shared/vandrel-adapters.ts';
import { buildRecordInsightsQuery } from './record-insights.ts';

/** An example of what can be asked. */
export interface ConsoleSample {
  /**
   * Unique within one list only: the local and the external list both have an `entity-by-id`.
   */
  id: string;
  name: string;
  /** The name of its operation. */
  op: string;
  /**
   * Begins with its explanation as `#` lines, so the operation is not at the start of the text.
   */
  query: string;
  /** JSON. */
  vars: string;
}

// Every document asks for records at the same depth.
const PERSON_RECORD_FIELDS = `id
        source
        firstName
        lastName
        email
        phone
        address {
          city
          country
        }`;
/**
 * The first line has no indent because the templates put one before the placeholder. The others
 * carry the eight blanks at which the placeholder stands, as local documents are not laid out
 * again.
 */
const COMPANY_RECORD_FIELDS = `id
        source
        companyName
        registrationNumber
        address {
          city
          country
        }`;

/**
 * What differs between the use cases. `recordFields` goes into the documents as it is and must be
 * a valid selection. `record` is spread after the `id` and `source` of the dry run, so members
 * with these names would replace them.
 */
interface LocalTexts {
  recordFields: string;
  entityKind: string;
  search: Pick<ConsoleSample, 'id' | 'name' | 'op'> & { comment: string; params: object };
  /** Of the shipped sample data, as is what is searched for. */
  record: object;
}

/**
 * Evaluated when the module loads, so the constants that it uses have to be declared above it.
 */
const LOCAL: Record<UseCaseId, LocalTexts> = {
  person: {
    recordFields: PERSON_RECORD_FIELDS,
    entityKind: 'resolved',
    search: {
      id: 'search-people',
      name: 'Search people',
      op: 'SearchPeople',
      comment:
        'Search by what is known of a person. People need a source and an address. This one is also in "Submit (dry run)".',
      params: { source: DEFAULT_SOURCE, firstName: 'Benjamin', lastName: 'Clearwood', address: {} },
    },
    record: {
      firstName: 'Benjamin',
      lastName: 'Clearwood',
      email: 'benjamin_clearwood@mail.example',
      address: { street: '234 Hickory Street', postalCode: '78724', city: 'Austin', country: 'US' },
    },
  },
  company: {
    recordFields: COMPANY_RECORD_FIELDS,
    entityKind: 'company',
    search: {
      id: 'search-companies',
      name: 'Search companies',
      op: 'SearchCompanies',
      comment: 'Search by what is known of a company. A source is required, an address is optional.',
      params: { source: DEFAULT_SOURCE, companyName: 'Kornreuter Metallbau' },
    },
    record: { companyName: 'Kornreuter Metallbau GmbH', registrationNumber: 'HRB 97217' },
  },
};

/** What a local engine can be asked; "person" for any other use case. */
export function getSamples(useCaseId: string): ConsoleSample[] {
  // Narrows any text to a key of `LOCAL`, so the lookup finds an entry even for an id such as
  // `custom`.
  const id = useCaseId === 'company' ? 'company' : 'person';
  const { recordFields, entityKind, search, record } = LOCAL[id];
  return [
    {
      id: 'entity-by-id',
      name: 'Entity by ID',
      op: 'EntityById',
      query: explained(
        entityComment(entityKind),
        `query EntityById($id: ID!) {
  entity(input: { id: $id }) {
    entity {
      id
      records {
        ${recordFields}
      }
    }
  }
}`,
      ),
      vars: json({ id: ENTITY_ID }),
    },
    {
      ...RECORD_INSIGHTS,
      op: 'RecordInsights',
      query: buildRecordInsightsQuery(getUseCaseConfig(id), 'RecordInsights'),
      vars: json({ id: ENTITY_ID }),
    },
    {
      id: search.id,
      name: search.name,
      op: search.op,
      query: explained(
        search.comment,
        `query ${search.op}(
  $params: SearchParams!
  $pageSize: Int
) {
  search(input: {
    parameters: $params
    pageSize: $pageSize
  }) {
    totalCount
    entities {
      id
      hitScore
      records {
        ${recordFields}
      }
    }
  }
}`,
      ),
      vars: json({ params: search.params, pageSize: 10 }),
    },
    {
      id: 'entity-by-record',
      name: 'Entity by record',
      op: 'EntityByRecord',
      query: explained(
        RECORD_COMMENT,
        `query EntityByRecord($recordId: ID!) {
  entityByRecord(input: {
    id: $recordId
  }) {
    entity {
      id
      records {
        ${recordFields}
      }
    }
  }
}`,
      ),
      vars: json({ recordId: RECORD_ID }),
    },
    {
      id: 'submit-preview',
      name: 'Submit (dry run)',
      op: 'SubmitPreview',
      query: explained(
        'Preview which entity a raw record joins. Nothing is stored. Drop "dryRun" to add the record for real.',
        `mutation SubmitPreview(
  $records: [RecordInput!]!
) {
  submitWithPreview(input: {
    dryRun: true
    records: $records
  }) {
    entities {
      id
      records {
        ${recordFields}
      }
    }
  }
}`,
      ),
      vars: json({ records: [{ id: 'preview-1', source: DEFAULT_SOURCE, ...record }] }),
    },
    {
      id: 'entity-stream-read',
      name: 'Read entity stream',
      op: 'EntityStreamEvents',
      query: explained(
        'Read how entities changed. What is read stays hidden for three minutes, so the next run gives other events. ' +
          'An event that nobody acknowledges comes back, with a new ackToken. ' +
          'One of type OFFLOAD has no data: download it from its url. Reading changes nothing in the program itself.',
        `query EntityStreamEvents($limit: Int!) {
  entityStreamEvents(input: {
    limit: $limit
  }) {
    events {
      ackToken
      type
      timestamp
      url
      data {
        entities {
          id
          recordIDs
          obsoleteRecordIDs
        }
        obsoleteEntities {
          id
          recordIDs
          obsoleteRecordIDs
        }
      }
    }
  }
}`,
      ),
      vars: json({ limit: 10 }),
    },
    {
      id: 'entity-stream-acknowledge',
      name: 'Acknowledge entity stream',
      op: 'AcknowledgeEntityStreamEvents',
      query: explained(
        'Remove events that are dealt with, by the ackTokens of "Read entity stream". invalidAckTokens lists those that were rejected.',
        `mutation AcknowledgeEntityStreamEvents(
  $ackTokens: [ID!]!
) {
  acknowledgeEntityStreamEvents(input: {
    ackTokens: $ackTokens
  }) {
    acknowledged
    invalidAckTokens
  }
}`,
      ),
      vars: json({ ackTokens: ['REPLACE_WITH_ACK_TOKEN'] }),
    },
  ];
}

/** What an external instance can be asked, by fields that it has. */
export function getExternalSamples(schema: ExternalSchema): ConsoleSample[] {
  // The skeleton names each field that can be searched by, with an empty value of its type.
  // `buildSearchVariables` makes the variables of the search query from it.
  const searchVariables = buildSearchVariables(schema, searchSkeleton(schema.search.fields), 1, 10);
  // `laidOut` has to run before `explained`: parsing drops comments, so the other way round the
  // explanation would be lost. The record insights pass through neither, as they come over several
  // lines and with a comment.
  return [
    {
      id: 'search',
      name: 'Search',
      op: 'AmbletExternalSearch',
      query: explained(
        'Search this instance. Every parameter is one that its search takes; those that it requires are filled in.',
        laidOut(buildSearchQuery(schema)),
      ),
      vars: json(searchVariables),
    },
    {
      id: 'entity-by-id',
      name: 'Entity by ID',
      op: 'AmbletExternalEntity',
      query: explained(entityComment('resolved'), laidOut(buildEntityQuery(schema))),
      vars: json({ id: ENTITY_ID }),
    },
    ...(schema.capabilities.recordInsights
      ? [
          {
            ...RECORD_INSIGHTS,
            op: 'AmbletExternalRecordInsights',
            query: buildRecordInsightsQuery(schema.record, 'AmbletExternalRecordInsights'),
            vars: json({ id: ENTITY_ID }),
          },
        ]
      : []),
    {
      id: 'entity-by-record',
      name: 'Entity by record',
      op: 'AmbletExternalEntityByRecord',
      query: explained(RECORD_COMMENT, laidOut(buildEntityByRecordQuery(schema))),
      vars: json({ id: RECORD_ID }),
    },
  ];
}

/**
 * Declared below the functions that use it, which works because they read it only when they are
 * called. `LOCAL` could not use it.
 */
const ENTITY_ID = 'REPLACE_WITH_ENTITY_ID';
/**
 * The local document takes it as `$recordId`, the external one as `id`.
 */
const RECORD_ID = 'REPLACE_WITH_RECORD_ID';
/**
 * Spread into both lists; `op` and `query` are added there, since the operation has another name
 * in each.
 */
const RECORD_INSIGHTS = { id: 'record-insights', name: 'Record insights' };

/**
 * The kind is a word for the reader and has no effect on the query.
 */
const entityComment = (entityKind: string) => `Fetch one ${entityKind} entity and its records.`;
/**
 * `explained` breaks this after `raw`, the last word that ends within 28 characters, which gives
 * `# Find the entity that a raw` and `# record belongs to now.` A single word of more than 28
 * characters would leave its beginning in front of the `#`, outside the comment, so these texts
 * need shorter words.
 */
const RECORD_COMMENT = 'Find the entity that a raw record belongs to now.';

/** Begins a document with a comment, in lines that fit the editor of a small window. */
const explained = (comment: string, query: string) => comment.replace(/(.{1,28})(?:\s+|$)/g, '# $1\n') + query;

/**
 * Indented by two blanks, as the text is meant to be read and edited.
 */
const json = (value: object) => JSON.stringify(value, null, 2);

/** The documents that the program sends have their selections in one line. */
const laidOut = (query: string) => print(parse(query));

/** Every field that can be searched by, so that the variables show them all. */
export function searchSkeleton(fields: readonly FieldDef[]): { [name: string]: unknown } {
  // The result of `setPathCopying` is not used below, so a field reaches the caller only by being
  // written into this very object.
  const skeleton = {};
  for (const { id, type } of fields) setPathCopying(skeleton, id, skeletonValue(type));
  return skeleton;
}

/**
 * The value has to suit the type, because GraphQL refuses an empty text for a number or a boolean.
 * Types other than these two get the empty text.
 */
function skeletonValue(type: FieldDef['type']): unknown {
  return type === 'boolean' ? false : type === 'number' ? 0 : '';
}
