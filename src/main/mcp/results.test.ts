/*
 * Checks how results are turned into documents, where a save path leads and what the agent is told
 * afterwards. The serializers are compared as joined text, since they yield pieces. The path cases
 * resolve or deliver into one temporary folder shared by the whole file, so each test that writes
 * takes a subfolder or file name of its own.
 */
import {
  mkdirSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  readlinkSync,
  realpathSync,
  symlinkSync,
  writeFileSync,
} from 'node:fs';
import { devNull, homedir, tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, it } from 'vitest';
import { serializeRecords, serializeRows } from './documents.ts';
import { deliverCapture, deliverFiles, deliverText } from './results.ts';
import { resolveSavePath } from './save-path.ts';

const folder = mkdtempSync(join(tmpdir(), 'vandrel-agents-'));
/**
 * `extra` is missing from the configured fields: it must vanish from the CSV and stay in the JSON.
 * The two streets share one column, and the quotes and comma in the second name force escaping.
 */
const records = [
  { id: '1', name: 'Zoë', address: [{ street: 'Am Hang' }, { street: 'Elm Road' }], extra: 1 },
  { id: '2', name: 'Bo, "B"' },
];
/**
 * `name` stands before `id` here, yet the expected header begins with `id`: the columns don't
 * simply follow this order.
 */
const config = { fields: ['name', 'id', 'address.street'].map((id) => ({ id, label: id, type: 'text' as const })) };
const texts = (result: { content: unknown[] }) => result.content.map((part) => (part as { text: string }).text);

it('writes records in the columns of their schema, and whole as JSON', () => {
  expect([...serializeRecords(records, config, 'csv')].join('')).toBe(
    'id,name,address.street\n1,Zoë,"Am Hang, Elm Road"\n2,"Bo, ""B""",',
  );
  expect([...serializeRecords(records, config, 'json')].join('')).toBe(JSON.stringify(records, null, 2));
  expect([...serializeRecords([], config, 'json')].join('')).toBe('[]');
});

// The column list picks and orders only the CSV, where null becomes an empty cell and a list its
// JSON text. The JSON keeps whole rows, so `more` is there although only `id` is asked for.
it('writes rows with their lists and gaps', () => {
  const rows = [{ id: 1, datasets: ['a', 'b'], note: null, more: true }];
  expect([...serializeRows(rows, ['note', 'datasets', 'id'], 'csv')].join('')).toBe(
    'note,datasets,id\n,"[""a"",""b""]",1',
  );
  expect([...serializeRows(rows, ['id'], 'json')].join('')).toBe(JSON.stringify(rows, null, 2));
});

// A closing slash or backslash makes a path a folder even if nothing exists there, while plain
// `out` is taken for a file unless such a folder is found. `~ida` is an ordinary name, because `~`
// means home only alone or before a separator.
it.each([
  ['~', join(homedir(), 'x.csv')],
  ['~/', join(homedir(), 'x.csv')],
  ['~/a/b.csv', join(homedir(), 'a/b.csv')],
  ['~ida/b.csv', join(process.cwd(), '~ida/b.csv')],
  ['out/', join(process.cwd(), 'out/x.csv')],
  ['out\\', join(process.cwd(), 'out/x.csv')],
  ['out', join(process.cwd(), 'out')],
  [folder, join(folder, 'x.csv')],
])('saves to %s as %s', async (savePath, path) => {
  expect(await resolveSavePath(savePath, 'x.csv')).toBe(path);
});

// The device exists but is no regular file, so the path is refused before anything could be
// written.
it('puts no file in the place of a device', async () => {
  await expect(resolveSavePath(devNull, 'x.csv')).rejects.toThrow('neither a file nor a folder');
});

it('writes where a link leads, and keeps the link', async () => {
  const links = join(folder, 'links');
  mkdirSync(links);
  symlinkSync('target.csv', join(links, 'second.csv'));
  symlinkSync(join(links, 'second.csv'), join(links, 'first.csv'));
  symlinkSync('round.csv', join(links, 'round.csv'));
  const delivery = { fileName: 'first.csv', format: 'csv' as const };
  // Both ways reach `first.csv`, once by its own path and once as the default name in its folder.
  // Each pass writes its own save path as the content, so the second can't succeed on what the
  // first left behind.
  for (const savePath of [join(links, 'first.csv'), links]) {
    expect(texts(await deliverText(savePath, { ...delivery, savePath }))[0]).toContain(join(links, 'target.csv'));
    expect(readFileSync(join(links, 'first.csv'), 'utf8')).toBe(savePath);
  }
  expect(readlinkSync(join(links, 'second.csv'))).toBe('target.csv');
  // Its way begins in its own folder, not in the one by which that is reached.
  mkdirSync(join(folder, 'far/deep'), { recursive: true });
  // Read from `far/deep`, `../up.csv` is `far/up.csv`; read from `links/short`, by which it is
  // reached, it would wrongly be `links/up.csv`.
  symlinkSync('../up.csv', join(folder, 'far/deep/up.csv'));
  symlinkSync(join(folder, 'far/deep'), join(links, 'short'));
  const savedTo = await resolveSavePath(join(links, 'short/up.csv'), 'up.csv');
  expect(savedTo).toBe(join(realpathSync(folder), 'far/up.csv'));
  // Every step leads back to the same path, so only the limit on links ends the walk, and it does
  // so before the document is written.
  const round = { ...delivery, savePath: join(links, 'round.csv') };
  await expect(deliverText('', round)).rejects.toThrow('leads to itself');
});

it('answers a document, or where it was saved, with its note apart', async () => {
  const document = serializeRecords(records, config, 'csv');
  const delivery = { fileName: 'records.csv', format: 'csv' as const, note: 'Two of three.' };
  expect(texts(await deliverText('a,b', { ...delivery, savePath: undefined }))).toEqual(['a,b', 'Two of three.']);
  const path = join(folder, 'new/deeper/records.csv');
  // `new/deeper` doesn't exist yet: the closing slash alone makes it a folder, and writing has to
  // create it. The size told is that of the file in bytes, which is more than its characters, as
  // `ë` takes two in UTF-8.
  const saved = await deliverText(document, { ...delivery, savePath: join(folder, 'new/deeper/') });
  const bytes = readFileSync(path);
  expect(bytes.toString()).toContain('Zoë');
  expect(texts(saved)).toEqual([`Saved ${bytes.length}-byte CSV to ${path}`, 'Two of three.']);
  const png = { mimeType: 'image/png' as const, base64: Buffer.from([1, 2, 3, 4]).toString('base64') };
  // A path that names a file wins over the default name, so `b.png` appears nowhere.
  const picture = join(folder, 'a.png');
  expect(texts(await deliverCapture(png, { savePath: picture, fileName: 'b.png' }))).toEqual([
    `Saved 4-byte PNG to ${picture}`,
  ]);
  expect([...readFileSync(picture)]).toEqual([1, 2, 3, 4]);
});

it('leaves the earlier file as it was when a document ends in its middle', async () => {
  const target = join(folder, 'kept');
  mkdirSync(target);
  writeFileSync(join(target, 'records.csv'), 'earlier');
  // Fails after its first piece, when writing has already begun. The folder must then hold neither
  // half a document nor a leftover temporary file.
  function* cutOff() {
    yield 'half';
    throw new Error('The instance has gone.');
  }
  const delivery = { savePath: target, fileName: 'records.csv', format: 'csv' as const };
  await expect(deliverText(cutOff(), delivery)).rejects.toThrow('The instance has gone.');
  expect(readdirSync(target)).toEqual(['records.csv']);
  expect(readFileSync(join(target, 'records.csv'), 'utf8')).toBe('earlier');
});

// Twelve files give twelve lines: the heading, ten paths and one line for the remaining two.
it('names ten of many files', () => {
  const files = Array.from({ length: 12 }, (_, index) => `/out/${index}.csv`);
  const [text] = texts(deliverFiles(files, 120));
  expect(text!.split('\n')).toEqual(['Wrote 120 record(s) to 12 file(s):', ...files.slice(0, 10), '… and 2 more']);
});
