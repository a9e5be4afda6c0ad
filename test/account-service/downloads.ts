import { randomUUID } from 'node:crypto';
import type { IncomingMessage, ServerResponse } from 'node:http';
import { Readable } from 'node:stream';
import { pipeline } from 'node:stream/promises';

/** Files behind addresses that carry their own permission, as a store signs them: it refuses another one beside that. */
export function downloads(path: string) {
  const files = new Map<string, () => Iterable<string | Uint8Array> | AsyncIterable<string | Uint8Array>>();
  return {
    path,
    /** Gives the path of its address. The content is made at each request. */
    offer(content: () => Iterable<string | Uint8Array> | AsyncIterable<string | Uint8Array>): string {
      const address = `${path}${randomUUID()}?signature=${randomUUID()}`;
      files.set(address, content);
      return address;
    },
    async answer(request: IncomingMessage, response: ServerResponse): Promise<void> {
      const content = files.get(request.url ?? '');
      if (!content || request.headers.authorization !== undefined) {
        response.writeHead(content ? 400 : 403).end();
        return;
      }
      response.writeHead(200, { 'content-type': 'application/octet-stream' });
      // Whoever goes away in the middle has its reasons.
      await pipeline(Readable.from(content(), { objectMode: false }), response).catch(() => {});
    },
  };
}
