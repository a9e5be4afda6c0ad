/*
 * Checks the encoding of values by sending them through it and back. Each value is turned into its
 * list of pieces, which a fresh ValueDecoder takes in the order they were yielded, for both sides
 * number long values by that order. Most cases then compare the result with what was sent. The
 * rest look at what equality can't show: whether a shared object is still one object, how long the
 * pieces are, and that values which can't cross are refused.
 */
import { expect, it } from 'vitest';
import { encodeValue, ValueDecoder } from './value-encoding.ts';

function pieces(value: unknown): string[] {
  // While it looks for shared objects, encodeValue yields undefined as a chance to rest. Those are
  // no pieces, and the decoder couldn't parse them.
  return [...encodeValue(value)].filter((piece) => piece !== undefined);
}

function crossed(value: unknown): unknown {
  const decoder = new ValueDecoder();
  for (const piece of pieces(value)) decoder.add(piece);
  return decoder.value;
}

/**
 * More than the 500 elements that a piece may hold: as a long list it crosses in runs of 500, 500
 * and 203.
 */
const people = Array.from({ length: 1_203 }, (_, id) => ({ id, name: `Müller ${id}`, tags: ['a', null, true] }));

it.each([
  ['texts, numbers, switches and null', ['ä"\n\u2028\0', '', -1.5, 1e300, true, false, null]],
  ['numbers that JSON does not know', [Number.NaN, Number.POSITIVE_INFINITY, -0]],
  ['an argument left out, first, last and alone', [[undefined, 1, undefined], [undefined], undefined]],
  ['a long list in a record', { people, after: 1 }],
  ['a long list of long lists', [people, people.map((person) => [person.name])]],
  ['a record with many fields', Object.fromEntries(people.map((person) => [`k${person.id}`, { person }]))],
  ['heavy elements', Array.from({ length: 40 }, (_, i) => ({ i, text: 'x'.repeat(20_000), list: [{ i }, [i]] }))],
  ['a text cut within a character', `${'😀'.repeat(300_000)}x`],
  ['byte arrays, short and long', [new Uint8Array(), Uint8Array.of(0, 127, 255), new Uint8Array(500_001).fill(200)]],
  ['fields named like a mark or a prototype', JSON.parse('[{"\\u0000":["same",0],"b":[null]},{"__proto__":{"a":1}}]')],
  ['a record of such fields among many', JSON.parse(`{"__proto__":1,"x":[${'1,'.repeat(600)}1],"\\u0000":{}}`)],
])('%s arrive as they were sent', (_case, value) => {
  expect(crossed(value)).toStrictEqual(value);
  // The encoder wraps the value in a list of one element, where plain JSON would turn undefined
  // into null; the mark prevents that.
  expect(crossed(undefined)).toBeUndefined();
});

it('leaves out the fields that have no value', () => {
  expect(crossed({ a: undefined, b: [{ c: undefined }] })).toStrictEqual({ b: [{}] });
});

it('sends an object once, wherever it stands again', () => {
  const record = { name: 'x'.repeat(1_000), bytes: Uint8Array.of(1) };
  // Its field looks like a mark, so it has to cross as a long record, field by field, and as a
  // shared one because it stands twice.
  const odd = { '\0': 'same' };
  const sent = {
    rows: Array.from({ length: 2_000 }, (_, i) => ({ i, record })),
    long: [people, { people }],
    odd: [odd, odd],
  };
  const received = crossed(sent) as typeof sent;
  expect(received).toStrictEqual(sent);
  // Equality would also hold for 2,000 separate copies; only identity shows that the marks led
  // back to one object.
  expect(new Set(received.rows.map((row) => row.record)).size).toBe(1);
  expect(received.long[0]).toBe((received.long[1] as { people: unknown }).people);
  // Written out in each row, the name alone would take 2,000 times 1,000 characters; a mark of
  // some twenty takes its place.
  expect(pieces(sent.rows).join('').length).toBeLessThan(200_000);
});

it('sends an object that contains itself', () => {
  const parent: { name: string; children: unknown[] } = { name: 'a', children: [] };
  // The encoder numbers the parent before it writes the children, and the decoder registers it
  // before it settles them, so the inner mark finds an object that is still being filled.
  parent.children.push({ parent });
  const received = crossed(parent) as typeof parent;
  expect(received.children[0]).toEqual({ parent: received });
  expect((received.children[0] as { parent: unknown }).parent).toBe(received);
});

it('never writes a piece that takes long to parse', () => {
  const table = Array.from({ length: 400 }, () => Array.from({ length: 400 }, (_, i) => ({ i, text: 'y'.repeat(50) })));
  expect(crossed(table)).toStrictEqual(table);
  // The long text crosses as 15 pieces of 200,000 characters. The bound is wider than that, since
  // quotes, commas and marks don't count against a piece's room.
  expect(Math.max(...pieces([table, 'z'.repeat(3_000_000)]).map((piece) => piece.length))).toBeLessThan(1_000_000);
});

it.each([
  ['Map', new Map()],
  ['Date', new Date()],
  ['function', () => {}],
])('refuses a %s, which would arrive as something else', (kind, value) => {
  // The encoder is a generator and throws only when it is run, so the pieces must be drawn inside
  // the function that expect calls.
  expect(() => pieces([{ value }])).toThrow(`A ${kind} can't be sent to another process.`);
});
