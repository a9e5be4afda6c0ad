// The yardstick: a GraphQL server that keeps parsed documents and gives back each record as it came.
import { createServer } from 'node:http';
import { type DocumentNode, execute, parse } from 'graphql';
import { schemaOf } from '../src/server/schema.ts';

interface Submission {
  input: { records: object[] };
}

/**
 * The engine's own schema for persons, so both servers check queries and shape answers by the same
 * types.
 */
const schema = schemaOf('person');
const documents = new Map<string, DocumentNode>();
const rootValue = {
  submit: ({ input: { records } }: Submission) => ({
    recordsAdded: records.length,
    records: records.map((record) => ({ ...record, normalized: record })),
  }),
};

createServer((request, response) => {
  const chunks: Buffer[] = [];
  request.on('data', (chunk) => chunks.push(chunk));
  request.on('end', async () => {
    const { query, variables } = JSON.parse(Buffer.concat(chunks).toString());
    // The query text is the key, so a repeated operation is parsed once only.
    let document = documents.get(query);
    if (!document) {
      document = parse(query);
      documents.set(query, document);
    }
    const answer = JSON.stringify(await execute({ schema, document, rootValue, variableValues: variables }));
    // SpeedClient needs the length to find the end of an answer. It counts bytes, as the client
    // does by reading latin1: an "ł" is 2 on both sides.
    response.writeHead(200, { 'Content-Type': 'application/json', 'Content-Length': Buffer.byteLength(answer) });
    response.end(answer);
  });
}).listen(Number(process.argv[2]), '127.0.0.1', () => console.log('listening'));
