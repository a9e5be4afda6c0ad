/*
 * Serves query results from a local HTTP server and checks what `instanceSource` and `writeExport`
 * make of them. The rows mix good, empty and broken data, and arrive in tiny pieces to exercise
 * the reading of a stream.
 */
import { once } from 'node:events';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { afterAll, expect, it } from 'vitest';
import type { SchemaConfig } from '../../../shared/use-cases.ts';
import { StringSink } from './export-sinks.ts';
import { instanceSource } from './instance-source.ts';
import { writeExport } from './write-export.ts';

/**
 * Of the six rows below the header, three become records and two count as skipped. One row ends in
 * a carriage return, one has no entity, and the id of r3 holds an escaped line break.
 */
const ROWS = [
  '"entity_id","data"',
  '"E1","{""id"":""r1"",""origin"":""Müller, Basel"",""source"":[""theirs""],""address"":{""city"":""Genève""},""normalized"":{}}"\r',
  '"","{""id"":""r2"",""changed"":""2024-03-01T10:00:00Z""}"',
  '"E2",',
  '"E2","[1]"',
  '"E2","{""id"":"',
  '"E2","{""id"":""r3\\n""}"',
];

const FILES: Record<string, string> = {
  '/result.csv': ROWS.join('\n'),
  '/no-records.csv': '"entity_id","data"',
  '/web-page': '<!doctype html>\n<p>Sign in to go on</p>\n',
  '/nothing': '',
};

/** Each byte comes for itself. */
// Never hangs up on an idle connection: a test that was halted may be about to use it.
const server = createServer({ keepAliveTimeout: 0 }, async ({ url = '' }, response) => {
  response.socket?.setNoDelay();
  for (const byte of Buffer.from(FILES[url]!)) {
    response.write(Uint8Array.of(byte));
    // Characters such as ü take two bytes in UTF-8. The pause lets these arrive in separate
    // chunks, so decoding each chunk by itself would garble them.
    if (byte > 127) await new Promise(setImmediate);
  }
  response.end();
});
// Port 0 lets the system choose a free one, which `sourceAt` reads once the server is listening.
server.listen(0, '127.0.0.1');
await once(server, 'listening');
afterAll(() => server.close());

/**
 * `queryField` is the name in the result and `id` the one in the export, so `changed` comes out as
 * `recordedAt`.
 */
const config = {
  fields: [
    { id: 'id', label: 'ID', type: 'text' },
    { id: 'source', queryField: 'origin', label: 'Origin', type: 'text' },
    { id: 'recordedAt', queryField: 'changed', label: 'Changed', type: 'datetime' },
    { id: 'address.city', label: 'City', type: 'text' },
  ],
} as unknown as SchemaConfig;

const sourceAt = (path: string) =>
  instanceSource({
    instanceId: 'abcdefgh',
    config,
    total: 2,
    hasEntityIds: true,
    downloadURL: `http://127.0.0.1:${(server.address() as AddressInfo).port}${path}`,
  });

// In r1 `origin` becomes `source`, and the value that was already called `source` moves to
// `origin` rather than being lost. The CSV has five pieces for a header and three records, because
// the line break in r3 splits its row in two.
it.each([
  [
    'jsonl',
    [
      '{"id":"r1","source":"Müller, Basel","origin":["theirs"],"address":{"city":"Genève"},"_entityId":"E1"}',
      '{"id":"r2","recordedAt":"2024-03-01T10:00:00Z"}',
      '{"id":"r3\\n","_entityId":"E2"}',
    ],
  ],
  [
    'csv',
    [
      'entity,id,source,recordedAt,address.city',
      'E1,r1,"Müller, Basel",,Genève',
      expect.stringMatching(/^,r2,,".*2024.*",$/),
      'E2,"r3',
      '",,,',
    ],
  ],
] as const)('exports the records of an instance by our names of its fields: %s', async (format, lines) => {
  const sink = new StringSink();
  const options = { format, enrichEntityId: true, limit: null, recordsPerFile: null };
  const totals: unknown[] = [];
  const onProgress = ({ totalRecords }: { totalRecords: number | null }) => void totals.push(totalRecords);
  const written = await writeExport(sourceAt('/result.csv'), options, sink, { onProgress });
  expect(written).toMatchObject({ recordsWritten: 3, skippedRecords: 2 });
  // The source announces 2 records but gives 3. Once the count passes the total, the total is
  // reported as null.
  expect(totals).toEqual([2, 2, null]);
  expect(sink.text().split('\n')).toEqual(lines);
});

it('takes nothing but a result for one without records', async () => {
  const options = { format: 'jsonl', enrichEntityId: true, limit: null, recordsPerFile: null } as const;
  const exported = (path: string) => writeExport(sourceAt(path), options, new StringSink(), {});
  expect(await exported('/no-records.csv')).toMatchObject({ recordsWritten: 0, skippedRecords: 0 });
  // A bare header is a valid result with no records, but a web page or an empty body has no such
  // header and must fail instead of passing for an empty export.
  for (const path of ['/web-page', '/nothing']) await expect(exported(path)).rejects.toThrow('sql-failed');
});
