/*
 * Checks the way of a profile through the form: typed values go through `profileFormSchema` and
 * then `profileDraft`, and a stored profile comes back through `formValues`.
 */
import { expect, it } from 'vitest';
import { profileDraftSchema } from '../../../../shared/ipc-contracts/profiles.ts';
import { formValues, NO_RULES_DISABLED, profileDraft, profileFormSchema } from './profile-form-values.ts';

/**
 * The name is filled in because the empty default would fail by itself and blur the other cases.
 * `change` comes last, so a case can still replace it.
 */
const typed = (change: object) => ({ ...formValues(), name: 'Sales', ...change });

it.each([
  ['a name of spaces', { name: '   ' }, { name: 'profiles.form.nameRequired' }],
  ['a name of 81 characters', { name: 'x'.repeat(81) }, { name: 'profiles.form.nameTooLong' }],
  ['a description of 281 characters', { note: 'x'.repeat(281) }, { note: 'profiles.form.descriptionTooLong' }],
  ['a port below the free ones', { port: '1023' }, { port: 'profiles.form.portInvalid' }],
  ['a port above the last', { port: '65536' }, { port: 'profiles.form.portInvalid' }],
  ['a port in another notation', { port: '4e3' }, { port: 'profiles.form.portInvalid' }],
  ['the lowest port', { port: '1024' }, {}],
  ['the highest port', { port: ' 65535 ' }, {}],
  ['no port', { port: '' }, {}],
])('%s', (_case, change, expected) => {
  // Reduces the result to a map of field to message. Valid input has no error and gives {}, which
  // is what the passing cases expect.
  const { error } = profileFormSchema.safeParse(typed(change));
  expect(Object.fromEntries((error?.issues ?? []).map(({ path, message }) => [path.join('.'), message]))).toEqual(
    expected,
  );
});

it('saves what was typed, without the fields that stayed empty', () => {
  const save = (change: object, id?: string) => {
    // Parsing comes first because the trimming is done by the schema: '/data ' has become '/data'
    // before the draft is built.
    const draft = profileDraft(profileFormSchema.parse(typed(change)), id);
    // The draft must also pass the shared schema without being altered by it.
    expect(profileDraftSchema.parse(draft)).toEqual(draft);
    return draft;
  };
  // The strict comparison fails on a key that is present but undefined, so it proves that `id`,
  // `note`, `dataDir` and `port` are absent.
  expect(save({ name: ' Sales ', note: ' ' })).toStrictEqual({
    name: 'Sales',
    useCaseId: 'person',
    disabledRules: {},
    joinStrategy: 'merge',
  });
  // Only `search` holds an id, so the empty lists for the other two roles must be gone from the
  // draft.
  const disabledRules = { ...NO_RULES_DISABLED, search: ['EMAIL'] };
  expect(save({ note: 'Test', dataDir: '/data ', port: '4017', disabledRules, joinStrategy: 'defer' }, '7')).toEqual({
    id: '7',
    name: 'Sales',
    note: 'Test',
    useCaseId: 'person',
    dataDir: '/data',
    port: 4017,
    disabledRules: { search: ['EMAIL'] },
    joinStrategy: 'defer',
  });
});

it('opens a stored profile with the port that its engine had last', () => {
  const stored = { id: '7', name: 'Sales', useCaseId: 'company' as const, disabledRules: { match: ['NAME'] } };
  expect(formValues({ ...stored, lastEndpoint: 'http://localhost:4017/graphql' })).toMatchObject({
    port: '4017',
    disabledRules: { match: ['NAME'], search: [], related: [] },
  });
  // A port of the profile's own wins over the one in its last endpoint, and with neither the field
  // is empty.
  expect(formValues({ ...stored, port: 4020, lastEndpoint: 'http://localhost:4017/graphql' }).port).toBe('4020');
  expect(formValues(stored).port).toBe('');
});
