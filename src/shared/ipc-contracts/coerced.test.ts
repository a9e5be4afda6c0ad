/*
 * Feeds payloads to the schemas of the cloud account and external contracts and compares what
 * comes out. The first table holds input that is missing, mistyped or out of range and expects it
 * repaired; the second holds input that is refused and expects the issue it raises. Each row
 * becomes a test of its own, and rows share nothing but one instance id.
 */
import { expect, it } from 'vitest';
import type { z } from 'zod';
import {
  eventLimitSchema,
  featureFlagChangesSchema,
  instanceNameSchema,
  memberChangesSchema,
  memberEmailSchema,
  organizationChangesSchema,
  organizationDomainsSchema,
} from './cloud-account.ts';
import {
  datasetsFilterSchema,
  datasetsPageSchema,
  externalFieldRolesRequestSchema,
  externalGraphQLSchema,
  externalReviewSchema,
  externalSearchSchema,
  goldenFieldsRequestSchema,
} from './external.ts';

/**
 * Has no blanks of its own: one row puts a blank before it and expects exactly this text back.
 */
const instanceId = 'abcdefgh';

// A field that doesn't fit is dropped or gets its default, and the rest of the request survives.
// Page '2' is text, not a number, so it disappears, while offset -3 becomes 0 and limit -5 becomes
// 25. An empty role is dropped, but null stays, since null is a valid answer there.
it.each<[string, z.ZodType, unknown, unknown]>([
  ['a search without a request', externalSearchSchema, undefined, { params: {} }],
  ['odd search fields', externalSearchSchema, { params: [], page: '2', searchRules: '' }, { params: {} }],
  ['variables as text', externalGraphQLSchema, { query: '{ a }', variables: '{}' }, { query: '{ a }' }],
  [
    'a role that is unset beside one that is not there',
    externalFieldRolesRequestSchema,
    { instanceId, roles: { source: '', recordedAt: null } },
    { instanceId, roles: { recordedAt: null } },
  ],
  [
    'a selection with repeats',
    goldenFieldsRequestSchema,
    { instanceId, selection: { order: ['name', '', 'name', 5], labelCount: 2.7 } },
    { instanceId, selection: { order: ['name'], hidden: [], labelCount: 2 } },
  ],
  ['a page without a request', datasetsPageSchema, undefined, { offset: 0, limit: 25, dir: 'desc' }],
  ['a page before the first', datasetsPageSchema, { offset: -3, limit: -5 }, { offset: 0, limit: 25, dir: 'desc' }],
  ['a filter without a region', datasetsFilterSchema, { query: 'ab', region: null }, { query: 'ab' }],
  ['too many events', eventLimitSchema, 500, 100],
  ['no number of events', eventLimitSchema, 'abc', 20],
  ['less than one event', eventLimitSchema, 0.4, 1],
  ['a name with blanks around it', instanceNameSchema, ` ${'x'.repeat(80)} `, 'x'.repeat(80)],
  [
    'domains alone',
    organizationChangesSchema,
    { addDomains: [' a.test', ' '] },
    { addDomains: ['a.test'], removeDomains: [] },
  ],
  [
    "taking a member's own role away",
    memberChangesSchema,
    {
      role: '',
      assign: [' '],
      instanceRoles: [{ instanceId: ` ${instanceId}` }, { instanceId: ' ', role: 'ANALYST' }, {}],
    },
    { assign: [], revoke: [], instanceRoles: [{ instanceId, role: null }] },
  ],
  ['changes of a member without any', memberChangesSchema, undefined, { assign: [], revoke: [], instanceRoles: [] }],
])('brings %s into shape', (_case, schema, given, expected) => {
  // The strict comparison tells a missing key from one that is undefined, which `toEqual` would
  // not; it thereby covers the dropping of undefined members too.
  expect(schema.parse(given)).toStrictEqual(expected);
});

it.each<[z.ZodType, unknown, string]>([
  [externalReviewSchema, { op: 'approve' }, 'Unknown review operation: approve'],
  [instanceNameSchema, '  ', 'instance name must not be empty'],
  [instanceNameSchema, 'x'.repeat(81), 'instance name must be at most 80 characters'],
  [organizationChangesSchema, { name: ' ', addDomains: ['a.test'] }, 'organization name must not be empty'],
  [organizationDomainsSchema, [' '], 'an organization needs at least one email domain'],
  [memberEmailSchema, 'ada @example.org', 'not an email address'],
  [
    featureFlagChangesSchema,
    [{ key: 'a' }, { name: 'b' }],
    'feature flag changes must be a list of changes with a key',
  ],
])('refuses %#: %j', (schema, given, message) => {
  // An array must match in length as well, so exactly one issue may come, and it must sit on the
  // value itself, not on a field.
  expect(schema.safeParse(given).error?.issues).toMatchObject([{ path: [], message }]);
});
