import { z } from 'zod';
import { isObject } from '../is-object.ts';
import { fields, flag, ifValid, number, record, text } from './coerced.ts';
import { anyRecord, columnMappingSchema, filledText, type UnreadTimes } from './common.ts';

export const optionalText = ifValid(filledText);

const fromOne = ifValid(z.number().transform((value) => Math.max(1, Math.trunc(value))));

export const externalSearchSchema = fields({
  instanceId: optionalText,
  params: record,
  page: fromOne,
  pageSize: fromOne,
  /** A rule set of the instance. */
  searchRules: optionalText,
});
export type ExternalSearch = z.output<typeof externalSearchSchema>;

export const REVIEW_OPERATIONS = ['cases', 'decisions', 'create', 'claim', 'release', 'resolve'] as const;
export type ReviewOperation = (typeof REVIEW_OPERATIONS)[number];

/** The input is passed on as it is: the instance checks it. */
export const externalReviewSchema = fields({
  instanceId: optionalText,
  op: text,
  input: record,
}).transform(({ op, ...request }, context) => {
  const operation = REVIEW_OPERATIONS.find((known) => known === op);
  if (operation) return { op: operation, ...request };
  context.addIssue(`Unknown review operation: ${op}`);
  return z.NEVER;
});
export type ExternalReview = z.output<typeof externalReviewSchema>;

export const externalGraphQLSchema = fields({
  instanceId: optionalText,
  query: text,
  variables: ifValid(anyRecord),
  operationName: optionalText,
});
export type ExternalGraphQL = z.output<typeof externalGraphQLSchema>;

export const externalSubmitSchema = fields({
  instanceId: optionalText,
  records: z
    .unknown()
    .optional()
    .transform((records) => (Array.isArray(records) ? records.filter(isObject) : [])),
  /** Read in place of records: so many that they take seconds to cross would hold up all other calls. */
  file: z.object({ path: filledText, columnMapping: columnMappingSchema }).optional(),
  source: optionalText,
  importId: text,
});
export type ExternalSubmit = z.output<typeof externalSubmitSchema>;

export interface ExternalSubmitResult {
  total: number;
  added: number;
  failed: number;
  firstError?: string;
  unreadTimes?: UnreadTimes;
  /** It ended before all records were sent: the others would have failed for the same reason. */
  isCutOff?: boolean;
}

/** Some times a second. */
export interface ExternalImportProgress {
  importId: string;
  total: number;
  added: number;
  failed: number;
  /** The instance hasn't answered for a while, or wants to be asked less often. */
  isWaiting?: boolean;
}

const roleField = ifValid(filledText.nullable());

export const externalFieldRolesRequestSchema = fields({
  instanceId: text,
  roles: fields({ source: roleField, recordedAt: roleField }),
});
export type ExternalFieldRolesRequest = z.output<typeof externalFieldRolesRequestSchema>;

const isText = (value: unknown) => typeof value === 'string';
const onlyTexts = (values: unknown): string[] => (Array.isArray(values) ? values.filter(isText) : []);

const fieldIds = z
  .unknown()
  .optional()
  .transform((ids) => [...new Set(onlyTexts(ids).filter(Boolean))]);

export const goldenFieldsRequestSchema = fields({
  instanceId: text,
  selection: fields({
    order: fieldIds,
    hidden: fieldIds,
    labelCount: ifValid(z.number().transform((count) => Math.max(0, Math.floor(count)))),
  }),
});
export type GoldenFieldsRequest = z.output<typeof goldenFieldsRequestSchema>;

const wholeAboveZero = (otherwise: number) =>
  number.transform((value) => (Number.isFinite(value) && value > 0 ? Math.floor(value) : otherwise));
const offset = wholeAboveZero(0);
const limit = wholeAboveZero(25);

/** The entities whose sources, as far as `scope` names them, are exactly those of `include`; null looks at all of them. */
const overlapRegion = z.object({
  include: z.unknown().optional().transform(onlyTexts),
  scope: z
    .unknown()
    .optional()
    .transform((sources) => (sources === undefined || sources === null ? null : onlyTexts(sources))),
});
export type OverlapRegion = z.output<typeof overlapRegion>;

export const datasetsRunSchema = fields({ force: flag });
export const datasetsPageSchema = fields({ offset, limit, dir: z.enum(['asc', 'desc']).catch('desc') });
export type DatasetsPage = z.output<typeof datasetsPageSchema>;

export const datasetsFilterSchema = fields({ query: text, region: ifValid(overlapRegion) });
export type DatasetsFilter = z.output<typeof datasetsFilterSchema>;

export const datasetsRegionPageSchema = fields({
  region: overlapRegion.catch({ include: [], scope: null }),
  offset,
  limit,
});
export type DatasetsRegionPage = z.output<typeof datasetsRegionPageSchema>;
