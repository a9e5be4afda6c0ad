/*
 * Tests the schemas of local and self-run profiles at their limits. Local drafts are only judged
 * as passing or failing; for self-run ones `issues` turns the errors into texts, so that the field
 * blamed and the order count too. The rules for a credential are tried first on a bare draft, then
 * inside the payloads for creating and updating, where a secret joins them and the draft's own
 * issues gain the prefix `draft.`.
 */
import { expect, it } from 'vitest';
import type { z } from 'zod';
import { profileDraftSchema } from './profiles.ts';
import {
  externalFieldRolesSchema,
  unmanagedCreateSchema,
  unmanagedProbeSchema,
  unmanagedProfileDraftSchema,
  unmanagedUpdateSchema,
} from './self-run-profiles.ts';

/** Each issue as `path: message`, in the order of the schema. */
function issues(schema: z.ZodType, value: unknown): string[] {
  const result = schema.safeParse(value);
  // A value that passes gives an empty list, so one comparison covers both outcomes.
  return result.success ? [] : result.error.issues.map((issue) => `${issue.path.join('.')}: ${issue.message}`);
}

/**
 * Reported on the half that is missing: a token endpoint alone puts it on `clientId`, a client id
 * alone on `tokenUrl`.
 */
const PAIR = 'token endpoint and client id must both be set, or both be left empty';
const NEEDS_CLIENT = 'a client secret needs a token endpoint and a client id';

it.each([
  ['a name of 80 characters', { name: 'x'.repeat(80) }, true],
  ['a name of 81 characters', { name: 'x'.repeat(81) }, false],
  ['the lowest port', { port: 1024 }, true],
  ['a port below it', { port: 1023 }, false],
  ['a port above 65535', { port: 65_536 }, false],
  ['half a port', { port: 1024.5 }, false],
  ['an unknown use case', { useCaseId: 'Person' }, false],
])('a local profile: %s', (_case, change, passes) => {
  // The change is spread last and replaces one field of a draft that is otherwise valid, so a
  // refusal can only come from that field.
  expect(profileDraftSchema.safeParse({ name: 'Sales', useCaseId: 'person', ...change }).success).toBe(passes);
});

it.each([
  ['no credential', {}, []],
  ['both halves of a credential', { tokenUrl: 'https://id.test/token', clientId: 'amblet' }, []],
  ['a token endpoint alone', { tokenUrl: 'https://id.test/token' }, [`clientId: ${PAIR}`]],
  ['a blank token endpoint beside a client id', { tokenUrl: '  ', clientId: 'amblet' }, [`tokenUrl: ${PAIR}`]],
  ['another scheme', { apiUrl: 'ftp://engine.test' }, ['apiUrl: must be an http(s) URL']],
  ['no absolute address', { apiUrl: '/graphql' }, ['apiUrl: must be an http(s) URL']],
])('a self-run deployment with %s', (_case, change, expected) => {
  const draft = { name: 'Lab', apiUrl: 'http://engine.test/graphql', ...change };
  expect(issues(unmanagedProfileDraftSchema, draft)).toEqual(expected);
  // The probe gets the same draft, name included, and has to report the very same issues.
  expect(issues(unmanagedProbeSchema, draft)).toEqual(expected);
});

it('trims names and addresses, but never a secret, and drops what is blank', () => {
  const probe = {
    apiUrl: ' https://engine.test ',
    tokenUrl: 'https://id.test ',
    clientId: ' amblet ',
    clientSecret: ' s ',
  };
  expect(unmanagedProbeSchema.parse(probe)).toEqual({
    apiUrl: 'https://engine.test',
    tokenUrl: 'https://id.test',
    clientId: 'amblet',
    clientSecret: ' s ',
  });
  // Blanks around a secret are kept, but a secret of nothing but blanks counts as none.
  const blank = { apiUrl: 'https://engine.test', tokenUrl: ' ', clientId: '', clientSecret: '  ' };
  // Strict, because the blank members must be gone, not merely undefined.
  expect(unmanagedProbeSchema.parse(blank)).toStrictEqual({ apiUrl: 'https://engine.test' });
  expect(issues(unmanagedProfileDraftSchema, { name: '   ', apiUrl: 'https://engine.test' })).toHaveLength(1);
  // The address is well formed but 2,068 characters long, so its length is what the one issue is
  // about.
  expect(issues(unmanagedProbeSchema, { apiUrl: `https://engine.test/${'x'.repeat(2048)}` })).toHaveLength(1);
});

const open = { name: 'Lab', apiUrl: 'https://engine.test' };
const guarded = { ...open, tokenUrl: 'https://id.test/token', clientId: 'amblet' };

it.each([
  ['a guarded deployment with its secret', guarded, 's3cret', [], []],
  [
    'a guarded deployment without a secret',
    guarded,
    undefined,
    ['clientSecret: a client secret is required for a profile with an OAuth client'],
    [], // the stored secret stays
  ],
  ['a secret without a client', open, 's3cret', [`clientSecret: ${NEEDS_CLIENT}`], [`clientSecret: ${NEEDS_CLIENT}`]],
  ['a blank secret without a client', open, '   ', [], []],
  [
    'half a credential and a secret',
    { ...open, clientId: 'amblet' },
    's3cret',
    [`draft.tokenUrl: ${PAIR}`, `clientSecret: ${NEEDS_CLIENT}`],
    [`draft.tokenUrl: ${PAIR}`, `clientSecret: ${NEEDS_CLIENT}`],
  ],
])('saving %s', (_case, draft, clientSecret, onCreate, onUpdate) => {
  expect(issues(unmanagedCreateSchema, { draft, clientSecret })).toEqual(onCreate);
  // Differs from creating only where a guarded deployment comes without a secret: an update
  // accepts that. A secret without a complete client is refused by both.
  expect(issues(unmanagedUpdateSchema, { id: 'u0123456789ab', draft, clientSecret })).toEqual(onUpdate);
});

it('tells a field role that is not there from one to detect', () => {
  // Null must survive as a key while undefined must vanish, since the two mean different things to
  // a reader.
  expect(externalFieldRolesSchema.parse({ source: null, recordedAt: undefined })).toStrictEqual({ source: null });
  // An empty role is an error here, whereas the request schema for external field roles silently
  // drops it.
  expect(externalFieldRolesSchema.safeParse({ source: '' }).success).toBe(false);
});
