import type { ConfigSync } from '../config-sync.ts';
import type { SearchPage } from '../entity-engine.ts';
import type { DatasetsStatus, EntityListMatches, EntityListPage, ExternalSourceOverlap } from '../external-datasets.ts';
import type { FieldRolesInfo } from '../external-schema/field-roles.ts';
import type { GoldenFieldsInfo } from '../external-schema/golden.ts';
import type { ExternalState, UnmanagedTestResult } from '../external-state.ts';
import { text } from '../ipc-contracts/coerced.ts';
import {
  type DatasetsFilter,
  type DatasetsPage,
  type DatasetsRegionPage,
  datasetsFilterSchema,
  datasetsPageSchema,
  datasetsRegionPageSchema,
  datasetsRunSchema,
  type ExternalFieldRolesRequest,
  type ExternalGraphQL,
  type ExternalImportProgress,
  type ExternalReview,
  type ExternalSearch,
  type ExternalSubmit,
  type ExternalSubmitResult,
  externalFieldRolesRequestSchema,
  externalGraphQLSchema,
  externalReviewSchema,
  externalSearchSchema,
  externalSubmitSchema,
  type GoldenFieldsRequest,
  goldenFieldsRequestSchema,
  optionalText,
} from '../ipc-contracts/external.ts';
import {
  type ExternalFieldRoles,
  type GoldenFieldSelection,
  type UnmanagedCreateInput,
  type UnmanagedProbe,
  type UnmanagedProfile,
  type UnmanagedUpdateInput,
  unmanagedCreateSchema,
  unmanagedProbeSchema,
  unmanagedUpdateSchema,
} from '../ipc-contracts/self-run-profiles.ts';
import type { Entity } from '../record-fields.ts';
import { event, packed, request } from './members.ts';

/**
 * The connection may change while a call is on its way. Who shows or sends what belongs to one instance names it in
 * `instanceId`: another one then refuses the call.
 */
export const external = {
  getState: request<() => ExternalState>(),
  /** A connection that fails is a state and not a rejection. */
  connect: request<(instanceId: string) => ExternalState>(text),
  disconnect: request<() => ExternalState>(),
  search: request<(request: ExternalSearch) => SearchPage>(externalSearchSchema),
  /** Null when the instance knows no such entity. */
  entity: request<(id: string, instanceId?: string) => Entity | null>(text, optionalText),
  entityByRecord: request<(recordId: string, instanceId?: string) => Entity | null>(text, optionalText),
  /** Answers under the name of the engine's own operation. */
  review: request<(request: ExternalReview) => { [field: string]: unknown }>(externalReviewSchema),
  /** The status is that of HTTP, or 0 when the instance can't be reached. */
  graphql: request<(request: ExternalGraphQL) => { status: number; body: unknown }>(externalGraphQLSchema),
  submit: request<(request: ExternalSubmit) => ExternalSubmitResult>(externalSubmitSchema),
  /** The names of the cloud instances that imports are on their way to, which end when the user signs out. */
  importsOfAccount: request<() => string[]>(),
  resyncConfigs: request<(instanceId: string) => ConfigSync>(text),
  getConfigSync: request<(instanceId: string) => ConfigSync>(text),
  getFieldRoles: request<(instanceId: string) => FieldRolesInfo>(text),
  setFieldRoles: packed<(instanceId: string, roles: ExternalFieldRoles) => void, ExternalFieldRolesRequest>(
    externalFieldRolesRequestSchema,
    (instanceId, roles) => ({ instanceId, roles }),
  ),
  getGoldenFields: request<(instanceId: string) => GoldenFieldsInfo>(text),
  setGoldenFields: packed<(instanceId: string, selection: GoldenFieldSelection) => void, GoldenFieldsRequest>(
    goldenFieldsRequestSchema,
    (instanceId, selection) => ({ instanceId, selection: { order: [], hidden: [], ...selection } }),
  ),
  secretsAvailable: request<() => boolean>(),
  onImportProgress: event<ExternalImportProgress>(),
  onChanged: event<ExternalState>(),

  /** Deployments that run elsewhere without the cloud account. */
  unmanaged: {
    list: request<() => UnmanagedProfile[]>(),
    /** Takes half a minute when nothing answers. */
    test: request<(draft: UnmanagedProbe) => UnmanagedTestResult>(unmanagedProbeSchema),
    /** Connects to it at once, which may fail: then the profile stays. */
    create: request<(input: UnmanagedCreateInput) => UnmanagedProfile>(unmanagedCreateSchema),
    update: request<(input: UnmanagedUpdateInput) => UnmanagedProfile>(unmanagedUpdateSchema),
    remove: request<(id: string) => void>(text),
  },

  /** The list of all entities of a cloud instance. */
  datasets: {
    status: request<() => DatasetsStatus>(),
    run: request<(opts?: { force: boolean }) => DatasetsStatus>(datasetsRunSchema),
    page: request<(request: DatasetsPage) => EntityListPage>(datasetsPageSchema),
    filter: request<(request: DatasetsFilter) => EntityListMatches>(datasetsFilterSchema),
    overlap: request<() => ExternalSourceOverlap>(),
    regionPage: request<(request: DatasetsRegionPage) => EntityListPage>(datasetsRegionPageSchema),
    onProgress: event<DatasetsStatus>(),
  },
};
