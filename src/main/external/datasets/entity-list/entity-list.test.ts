/*
 * Checks how a list of entities in CSV is indexed while it arrives, and how it is read back from
 * disk. `built` feeds text to the builder in pieces, as a download would; `readerOf` also writes
 * the text to a file and hands the reader the row count and checkpoints found. What the reader
 * returns is compared with plain slices and filters of the same ids in memory.
 */
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, describe, expect, it } from 'vitest';
import type { EntityListRow } from '../../../../shared/external-datasets.ts';
import { EntityListBuilder } from './builder.ts';
import { EntityListReader } from './reader.ts';
import { parseEntityLine } from './rows.ts';
import { SourceAggregator } from './source-aggregator.ts';

const folder = mkdtempSync(join(tmpdir(), 'entity-list-'));
afterAll(() => rmSync(folder, { recursive: true, force: true }));

const HEADER = '"entity_id","record_count","sources"';

/**
 * Quotes inside a CSV field are doubled, so the JSON of the sources arrives as `{""A"":1}`.
 */
function listLine(entityId: string, sources: string): string {
  return `"${entityId}","3","${sources.replaceAll('"', '""')}"`;
}

/** Built of pieces that end anywhere, as they come from the network. */
function built(text: string, chunkBytes: number): EntityListBuilder {
  const builder = new EntityListBuilder(true);
  const bytes = Buffer.from(text);
  // Cuts by bytes, not letters, so a piece may end inside an `ü`. `finish` is left to the caller.
  for (let at = 0; at < bytes.length; at += chunkBytes) builder.consume(bytes.subarray(at, at + chunkBytes));
  return builder;
}

/**
 * Gives each reader a file of its own in the shared folder.
 */
let lists = 0;

function readerOf(text: string, hasIndex = true): EntityListReader {
  const path = join(folder, `entities-${lists++}.csv`);
  writeFileSync(path, text);
  const builder = built(text, 65_536);
  // With no checkpoints the reader has to do without known row positions, and its answers must
  // stay the same.
  return new EntityListReader(path, builder.finish().totalRows, hasIndex ? builder.checkpoints : []);
}

const idsOf = (rows: readonly EntityListRow[]) => rows.map(({ entityId }) => entityId);

// The counts are pairs because `__proto__` in an object literal would set the prototype instead of
// adding a key. Where they are absent, the row must have no `sources`; where the row itself is
// undefined, the line has no entity to offer, as with the header.
it.each<[string, Partial<EntityListRow> | undefined, [string, number][]?]>([
  [
    '"a, ""b""","12","{""A"":3,""__proto__"":1}"\r',
    { entityId: 'a, "b"', size: 12 },
    [
      ['A', 3],
      ['__proto__', 1],
    ],
  ],
  [
    'e1,12x,"{""A"":""3"",""B"":""x""}"',
    { entityId: 'e1', size: 12 },
    [
      ['A', 3],
      ['B', 0],
    ],
  ],
  ['e1,many,{}', { entityId: 'e1', size: 0 }],
  ['e1,1,[1]', { entityId: 'e1', size: 1 }],
  ['e1,1,null', { entityId: 'e1', size: 1 }],
  ['e1,1', { entityId: 'e1', size: 1 }],
  ['"entity_id","record_count"', undefined],
  [',1', undefined],
  ['', undefined],
])('reads the line %j', (line, expected, counts) => {
  const row = parseEntityLine(line);
  expect(row).toEqual(expected && { ...expected, ...(counts && { sources: Object.fromEntries(counts) }) });
  // `toEqual` ignores the order of keys, so the entries are compared as well.
  expect(row?.sources && Object.entries(row.sources)).toEqual(counts);
});

describe('a list that is downloaded', () => {
  // The header takes 36 bytes, so the first row begins at 37 after `\n` and at 38 after `\r\n`. In
  // the last case two line feeds and one open line make three lines, less the header two rows.
  it.each([
    ['nothing', '', 0, []],
    ['no rows', `${HEADER}\n`, 0, [{ rowIndex: 0, byteOffset: 37 }]],
    ['a last line without its end', `${HEADER}\r\ne1,1,\r\ne2,1,`, 2, [{ rowIndex: 0, byteOffset: 38 }]],
  ])('with %s is counted', (_case, text, totalRows, checkpoints) => {
    const builder = built(text, 5);
    expect(builder.finish()).toEqual({ totalRows });
    expect(builder.checkpoints).toEqual(checkpoints);
  });

  it('tells how sources overlap, wherever its pieces end', () => {
    // `e1` and `e4` name the same two sources in a different order and must count as one
    // combination, with 2 + 1 = 3 and 1 + 5 = 6 records. The source without a name in `e2` is
    // dropped, and `e3` counts nowhere.
    const lines = [
      listLine('e1', '{"Müller, Basel":2,"__proto__":1}'),
      listLine('e2', '{"A|B":1,"":4}'),
      listLine('e3', ''),
      listLine('e4', '{"__proto__":5,"Müller, Basel":1}'),
    ];
    for (const chunkBytes of [1, 7, 1000]) {
      const builder = built([HEADER, ...lines].join('\n'), chunkBytes);
      // The last line has no line feed, so `e4` is added only here.
      builder.finish();
      expect(builder.sourceAggregate()).toEqual({
        combos: [
          { sources: ['Müller, Basel', '__proto__'], count: 2 },
          { sources: ['A|B'], count: 1 },
        ],
        sourceSizes: Object.fromEntries([
          ['Müller, Basel', 2],
          ['__proto__', 2],
          ['A|B', 1],
        ]),
        sourceRecords: Object.fromEntries([
          ['Müller, Basel', 3],
          ['__proto__', 6],
          ['A|B', 1],
        ]),
        truncated: false,
      });
    }
  });

  it('leaves out what comes after too many sources', () => {
    const aggregator = new SourceAggregator();
    // The first 100 sources, `s0` to `s99`, are kept and the other 50 left out. A known one still
    // counts afterwards: the second `s0` brings it to 2 entities and 1 + 2 = 3 records.
    for (let n = 0; n < 150; n++) aggregator.add({ [`s${n}`]: 1 });
    aggregator.add({ s0: 2 });
    const { combos, sourceSizes, sourceRecords, truncated } = aggregator.result();
    expect([combos.length, combos[0], sourceSizes.s0, sourceRecords.s0]).toEqual([
      100,
      { sources: ['s0'], count: 2 },
      2,
      3,
    ]);
    expect([sourceSizes.s100, truncated]).toEqual([undefined, true]);
  });
});

describe('a long list', () => {
  const SOURCES = ['', '{"A":1}', '{"B":1}', '{"A":2,"B":1}', '{"A":1,"C":1}'];
  // Row `n` has the sources at `n % 5`, which lets the tests work out a region without reading the
  // list. `Ä` takes two bytes, so offsets counted in letters would miss their rows.
  const rows = Array.from({ length: 100_003 }, (_, n) => ({ id: `Ä${n}`, sources: SOURCES[n % 5]! }));
  const ids = rows.map(({ id }) => id);
  const text = [HEADER, ...rows.map(({ id, sources }) => listLine(id, sources))].join('\n');

  it.each([true, false])('is read from any row on (with an index: %s)', async (hasIndex) => {
    const reader = readerOf(text, hasIndex);
    // The builder sets checkpoints at the rows 0, 50,000 and 100,000; these offsets fall on them,
    // just before and just after. Then come the end, a place far beyond it, a negative offset that
    // counts as 0, and a step back.
    for (const offset of [0, 3, 49_999, 50_000, 50_003, 99_999, 100_000, 100_001, 100_003, 200_000, -4, 7]) {
      const start = Math.max(offset, 0);
      expect(idsOf(await reader.page(offset, 3, 'desc'))).toEqual(ids.slice(start, start + 3));
      // 'desc' is the order of the file; 'asc' counts its offset from the last row backwards.
      expect(idsOf(await reader.page(offset, 3, 'asc'))).toEqual(ids.toReversed().slice(start, start + 3));
    }
    expect(await reader.page(0, 0, 'desc')).toEqual([]);
  });

  // Eleven ids contain `Ä9999`: itself and `Ä99990` to `Ä99999`. A limit of 11 is therefore not
  // truncated, while 10 is. Of these, `Ä99991` and `Ä99996` have A as their sole source.
  it.each([
    ['a part of the id', ' ä9999 ', 20, undefined, ['Ä9999', ...ids.slice(99_990, 100_000)], false],
    ['as many as asked for', 'ä9999', 11, undefined, ['Ä9999', ...ids.slice(99_990, 100_000)], false],
    ['one more', 'ä9999', 10, undefined, ['Ä9999', ...ids.slice(99_990, 99_999)], true],
    ['the last line', '100002', 5, undefined, ['Ä100002'], false],
    ['in a region', 'ä9999', 5, { include: ['A'], scope: null }, ['Ä99991', 'Ä99996'], false],
    ['nothing asked', ' ', 5, undefined, [], false],
  ])('is filtered: %s', async (_case, query, limit, region, found, truncated) => {
    const matches = await readerOf(text).filter(query, limit, region);
    expect({ ...matches, rows: idsOf(matches.rows) }).toEqual({ rows: found, truncated });
  });

  it('is filtered for the text that was typed last', async () => {
    const reader = readerOf(text);
    // Both start before either is awaited, so the second overtakes the first on the same reader.
    const filtered = ['ä1', 'ä12'].map((query) => reader.filter(query, 100_000));
    await expect(filtered[0]).rejects.toMatchObject({ name: 'AbortError' });
    // Ids that begin with `Ä12` have two to five digits here: 1 + 10 + 100 + 1,000.
    expect((await filtered[1]!).rows).toHaveLength(1_111);
  });

  // A null scope asks for exactly the included sources. Otherwise sources outside the scope are
  // disregarded: with A included and A and B in scope, rows with A and C belong too. An included
  // source that the scope lacks matches nothing.
  it.each([
    ['without sources', [], null, [0]],
    ['exactly A', ['A'], null, [1]],
    ['A and no B, whatever else', ['A'], ['A', 'B'], [1, 4]],
    ['neither A nor B', [], ['B', 'A'], [0]],
    ['both', ['B', 'A'], null, [3]],
    ['what the scope leaves out', ['C'], ['A'], []],
  ])('is paged by region: %s', async (_case, include, scope, kinds) => {
    const region = ids.filter((_, n) => kinds.includes(n % 5));
    const reader = readerOf(text);
    const last = region.length - 2;
    // One reader gets all these offsets, forwards, near the end and back again, so nothing it
    // keeps from one page may spoil the next. From `last` two rows remain; in the empty region it
    // is -2, which counts as 0.
    for (const offset of [0, 4, 8, last, 4, last - 4, region.length, 20_000]) {
      const page = await reader.pageByCombo(include, scope, offset, 4);
      const start = Math.max(offset, 0);
      expect({ ...page, rows: idsOf(page.rows) }).toEqual({
        rows: region.slice(start, start + 4),
        hasMore: region.length > start + 4,
      });
    }
  });
});
