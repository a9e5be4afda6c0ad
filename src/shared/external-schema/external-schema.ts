import type { ExternalFieldRoles } from '../ipc-contracts/self-run-profiles.ts';
import type { SchemaConfig } from '../use-cases.ts';
import {
  candidateRecordFields,
  type ResolvedRoles,
  resolveFieldRoles,
  SOURCE_FIELD_ID,
  sourceQueryField,
} from './field-roles.ts';
import { hasField, type IntrospectedType, type NestedTypes } from './introspected-type.ts';
import { buildRecordSelection } from './record-selection.ts';
import {
  buildInputConfig,
  buildRecordConfig,
  buildSchemaConfig,
  type RequiredContainer,
  type RequiredSearchParams,
  requiredContainers,
  requiredSearchParams,
  type SchemaOptions,
} from './schema-config.ts';

/** All that an external instance's introspection tells: how to search it, read its records and write to it. */
export interface ExternalSchema {
  readonly search: SchemaConfig;
  readonly record: SchemaConfig;
  /** What a file can bring. */
  readonly input: SchemaConfig;
  /** The selection set that asks for one record. */
  readonly recordSelection: string;
  readonly required: RequiredSearchParams;
  readonly ingest: IngestShape;
  readonly capabilities: InstanceCapabilities;
}

/** The answers for the types that every instance has, or null where one lacks the type. */
export interface InstanceTypes {
  readonly searchParams: IntrospectedType | null;
  readonly searchInput: IntrospectedType | null;
  readonly searchOutput: IntrospectedType | null;
  readonly entity: IntrospectedType | null;
  readonly record: IntrospectedType | null;
  readonly recordInput: IntrospectedType | null;
  readonly query: IntrospectedType | null;
  readonly mutation: IntrospectedType | null;
  readonly reviewCandidate: IntrospectedType | null;
}

/** Never fails: an unusable type gives a configuration without fields, which the caller has to judge. */
export function deriveExternalSchema(
  types: InstanceTypes,
  nested: NestedTypes,
  chosenRoles?: ExternalFieldRoles | null,
  { label, onSkip }: Pick<SchemaOptions, 'label' | 'onSkip'> = {},
): ExternalSchema {
  const search = buildSchemaConfig(types.searchParams, nested, { label, onSkip, scalarLists: true });
  const candidates = candidateRecordFields(types.record).map(({ name }) => name);
  const roles = resolveFieldRoles(candidates, chosenRoles);
  const searchFieldIds = search.fields.map(({ id }) => id);
  const record = buildRecordConfig(types.record, nested, searchFieldIds, roles, { label, onSkip });
  const ingest = deriveIngestShape(types.recordInput, nested, record, roles);
  return {
    search,
    record,
    // An instance that doesn't describe its input is taken to accept what it answers.
    input: types.recordInput ? buildInputConfig(types.recordInput, nested, ingest.renames, { label }) : record,
    recordSelection: buildRecordSelection(record.fields),
    required: requiredSearchParams(types.searchParams, nested),
    ingest,
    capabilities: detectCapabilities(
      types.searchInput,
      types.searchOutput,
      types.entity,
      types.query,
      types.mutation,
      types.reviewCandidate,
    ),
  };
}

/** How a record has to be written for the instance to take it. */
export interface IngestShape {
  /** The instance's field that takes a record's source; null when it has none. */
  readonly sourceField: string | null;
  /** Our id of a field to the instance's name of it. */
  readonly renames: ResolvedRoles;
  /** What has to be there, even if empty; outer blocks first. */
  readonly required: readonly RequiredContainer[];
}

/** `record` tells which roles its fields have taken. */
export function deriveIngestShape(
  recordInput: IntrospectedType | null,
  nested: NestedTypes,
  record: SchemaConfig,
  roles: ResolvedRoles,
): IngestShape {
  // An unreadable input type counts as declaring every field: its records would otherwise lose their source.
  const declared = recordInput && candidateRecordFields(recordInput).map(({ name }) => name);
  const isDeclared = (name: string | null | undefined) => Boolean(name) && (declared?.includes(name!) ?? true);
  const renames = record.fields.flatMap(({ id, queryField }) =>
    queryField !== undefined && isDeclared(queryField) ? [[id, queryField]] : [],
  );
  return {
    sourceField: [sourceQueryField(record), roles.source, SOURCE_FIELD_ID].find(isDeclared) ?? null,
    renames: Object.fromEntries(renames),
    required: requiredContainers(recordInput, nested),
  };
}

/** The optional members that an instance defines. A query that asks for one that it doesn't is refused as a whole. */
export interface InstanceCapabilities {
  readonly paging: boolean;
  readonly searchRules: boolean;
  readonly totalCount: boolean;
  readonly score: boolean;
  readonly hitScore: boolean;
  readonly hits: boolean;
  readonly edges: boolean;
  readonly duplicates: boolean;
  readonly consistencyValues: boolean;
  readonly recordInsights: boolean;
  readonly review: boolean;
  readonly reviewDeferred: boolean;
  readonly reviewManualJoin: boolean;
}

export function detectCapabilities(
  searchInput: IntrospectedType | null,
  searchOutput: IntrospectedType | null,
  entity: IntrospectedType | null,
  query: IntrospectedType | null,
  mutation: IntrospectedType | null,
  reviewCandidate: IntrospectedType | null,
): InstanceCapabilities {
  return {
    paging: hasField(searchInput, 'page') && hasField(searchInput, 'pageSize'),
    searchRules: hasField(searchInput, 'searchRules'),
    totalCount: hasField(searchOutput, 'totalCount'),
    score: hasField(entity, 'score'),
    hitScore: hasField(entity, 'hitScore'),
    hits: hasField(entity, 'hits'),
    edges: hasField(entity, 'edges'),
    duplicates: hasField(entity, 'duplicates'),
    consistencyValues: hasField(entity, 'consistencyValues'),
    recordInsights: hasField(entity, 'recordInsights'),
    review: hasField(query, 'reviewCases') && hasField(mutation, 'resolveReviewCase'),
    reviewDeferred: hasField(reviewCandidate, 'deferred'),
    reviewManualJoin: hasField(reviewCandidate, 'recordIDs'),
  };
}
