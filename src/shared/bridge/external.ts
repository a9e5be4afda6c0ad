import type { DatasetsStatus, EntityListPage } from '../external-datasets.ts';
import type { ExternalState } from '../external-state.ts';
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

export const external = {
  getState: request<() => ExternalState>(),
  /** A connection that fails is a state and not a rejection. */
  connect: request<(instanceId: string) => ExternalState>(text),
  disconnect: request<() => ExternalState>(),
  search: request<(request: ExternalSearch) => unknown>(externalSearchSchema),
  /** Null when the instance knows no such entity. */
  entity: request<(id: string) => Entity | null>(text),
  entityByRecord: request<(recordId: string) => Entity | null>(text),
  review: request<(request: ExternalReview) => unknown>(externalReviewSchema),
  /** The status is that of HTTP, or 0 when the instance can't be reached. */
  graphql: request<(request: ExternalGraphQL) => { status: number; body: unknown }>(externalGraphQLSchema),
  submit: request<(request: ExternalSubmit) => ExternalSubmitResult>(externalSubmitSchema),
  resyncConfigs: request<(instanceId: string) => unknown>(text),
  getConfigSync: request<(instanceId: string) => unknown>(text),
  getFieldRoles: request<(instanceId: string) => unknown>(text),
  setFieldRoles: packed<(instanceId: string, roles: ExternalFieldRoles) => void, ExternalFieldRolesRequest>(
    externalFieldRolesRequestSchema,
    (instanceId, roles) => ({ instanceId, roles }),
  ),
  getGoldenFields: request<(instanceId: string) => unknown>(text),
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
    test: request<(draft: UnmanagedProbe) => unknown>(unmanagedProbeSchema),
    create: request<(input: UnmanagedCreateInput) => UnmanagedProfile>(unmanagedCreateSchema),
    update: request<(input: UnmanagedUpdateInput) => UnmanagedProfile>(unmanagedUpdateSchema),
    remove: request<(id: string) => void>(text),
  },

  /** The list of all entities of a cloud instance. */
  datasets: {
    status: request<() => DatasetsStatus>(),
    run: request<(opts?: { force: boolean }) => unknown>(datasetsRunSchema),
    page: request<(request: DatasetsPage) => EntityListPage>(datasetsPageSchema),
    filter: request<(request: DatasetsFilter) => unknown>(datasetsFilterSchema),
    overlap: request<() => unknown>(),
    regionPage: request<(request: DatasetsRegionPage) => unknown>(datasetsRegionPageSchema),
    onProgress: event<unknown>(),
  },
};
