import type { ServerResponse } from 'node:http';

/** For what never reaches the protocol's library: agents read its errors in this form. */
export function writeJsonError(response: ServerResponse, status: number, message: string): void {
  response
    .writeHead(status, { 'Content-Type': 'application/json' })
    .end(JSON.stringify({ jsonrpc: '2.0', error: { code: -32000, message }, id: null }));
}
