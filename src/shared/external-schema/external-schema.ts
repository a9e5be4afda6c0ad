import type { ExternalFieldRoles } from '../ipc-contracts/self-run-profiles.ts';
import type { SchemaConfig } from '../use-cases.ts';
import {
  candidateRecordFields,
  FIELD_ROLES,
  type FieldRole,
  type ResolvedRoles,
  resolveFieldRoles,
} from './field-roles.ts';
import { hasField, type IntrospectedType, type NestedTypes } from './introspected-type.ts';
import { buildRecordSelection } from './record-selection.ts';
import {
  buildRecordConfig,
  buildSchemaConfig,
  type RequiredSearchParams,
  requiredSearchParams,
  type SchemaOptions,
} from './schema-config.ts';

/** All that an external instance's introspection tells: how to search it, read its records and write to it. */
export interface ExternalSchema {
  readonly search: SchemaConfig;
  readonly record: SchemaConfig;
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
  return {
    search,
    record,
    recordSelection: buildRecordSelection(record.fields),
    required: requiredSearchParams(types.searchParams, nested),
    ingest: deriveIngestShape(types.recordInput, roles, candidates),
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
}

export function deriveIngestShape(
  recordInput: IntrospectedType | null,
  roles: ResolvedRoles,
  candidates: readonly string[] = [],
): IngestShape {
  // An unreadable input type counts as declaring every field: its records would otherwise lose their source.
  const isDeclared = (name: string | undefined) =>
    name !== undefined && (recordInput === null || hasField(recordInput, name));
  const nameOf = (role: FieldRole) => (candidates.includes(role) ? role : roles[role]);
  const renames = FIELD_ROLES.map((role) => [role, nameOf(role)] as const);
  return {
    sourceField: [roles.source && nameOf('source'), 'source'].find(isDeclared) ?? null,
    renames: Object.fromEntries(renames.filter(([role, name]) => name !== role && isDeclared(name))),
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
