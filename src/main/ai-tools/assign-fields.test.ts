import { afterAll, beforeEach, expect, it, vi } from 'vitest';
import { AI_KEY, AiService } from '../../../test/ai-service.ts';
import type { FieldAssignmentRequest } from '../../shared/ipc-contracts/ai.ts';

const service = await AiService.start();
afterAll(() => service.close());
// The client takes the service's address from an imported constant, so the variable has to be set
// before the dynamic import below loads that module.
vi.stubEnv('VANDREL_AI_SERVICE_URL', service.url);
const { assignFields } = await import('./assign-fields.ts');

beforeEach(() => {
  service.asked.length = 0;
  service.failures = [];
});

/**
 * The overrides replace whole properties: a test that passes `fields` gets none of the three
 * default ones.
 */
const assigned = (request: Partial<FieldAssignmentRequest>) =>
  assignFields(
    AI_KEY,
    {
      useCase: 'person',
      fields: [
        { id: 'lastName', label: 'Last Name', type: 'text', list: false },
        { id: 'address.city', label: 'City', group: 'Address', type: 'text', list: false },
        { id: 'seenAt', label: 'Seen', type: 'datetime', list: true },
      ],
      tokens: [
        { text: 'New', shape: 'word' },
        { text: 'York "NY"', shape: 'other' },
      ],
      ...request,
    },
    new AbortController().signal,
  );

it('gives a field for every token, several times the same one too', async () => {
  service.fields = { New: 'address.city', 'York "NY"': 'address.city' };
  expect(await assigned({})).toEqual({
    ok: true,
    result: {
      model: 'jev-2026-11',
      tokens: [
        { field: 'address.city', confidence: 0.9 },
        { field: 'address.city', confidence: 0.9 },
      ],
    },
  });
  const { token_1: question } = service.asked[0]!.body.questions;
  expect(question.instructions).toContain('`tokens[1]` ("York \\"NY\\"")');
  // The first two descriptions come from the texts for persons, looked up by field id. Those have
  // no `seenAt`, so its description falls back to the type.
  expect(question.criteria).toEqual({
    lastName: expect.stringMatching(/^Last Name: the family name, .*\.$/),
    'address.city': expect.stringMatching(/^City \(Address\): the city or town of the person’s address\.$/),
    seenAt: 'Seen: a date and time. It takes several values.',
  });
});

it('fails as a whole for a field that wasn’t offered', async () => {
  // The briefing for persons knows `email`, but this request doesn't offer it, and only offered
  // ids are accepted.
  service.fields = { New: 'email' };
  expect(await assigned({})).toMatchObject({ ok: false, detail: 'the answer was not a field for every token' });
});

it('describes the fields briefly when they are too many, and sends nothing when they still are', async () => {
  const tokens = Array.from({ length: 30 }, (_, index) => ({ text: `t${index}`, shape: 'code' as const }));
  const fields = (count: number, label: string) =>
    Array.from({ length: count }, (_, index) => ({ id: `f${index}`, label, type: 'datetime' as const, list: false }));
  // Every question repeats all 150 options. Described in full that makes about 4,900 characters
  // for each of the 30 questions, and with the state added the total passes 150,000. The brief
  // form needs about half.
  await assigned({ tokens, fields: fields(150, 'Field') });
  expect(service.asked[0]!.body.questions.token_0.criteria.f0).toBe('Field.');
  expect(await assigned({ tokens, fields: fields(255, 'Field with a name') })).toMatchObject({
    ok: false,
    code: 'too-large',
    detail: expect.stringMatching(/^the text needs \d{6} characters, at most 150000 fit$/),
  });
  expect(service.asked).toHaveLength(1);
});
