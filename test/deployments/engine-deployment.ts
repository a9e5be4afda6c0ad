import { Agent, request } from 'node:http';
import { text } from 'node:stream/consumers';
import type { RunningEngine } from '../../engine/test/running-engine.ts';
import { type Answer, startDeployment } from './deployment.ts';

/** Our own engine, as somebody runs it elsewhere. `engine` may be another one after a restart. */
export function startEngineDeployment(engine: () => RunningEngine, options?: Parameters<typeof startDeployment>[1]) {
  const agent = new Agent({ keepAlive: true });
  const forward = (body: string) =>
    new Promise<Answer>((resolve) => {
      const headers = { 'content-type': 'application/json', 'content-length': Buffer.byteLength(body) };
      const asked = request(engine().url, { method: 'POST', agent, headers }, async (response) =>
        resolve({ status: response.statusCode ?? 500, body: await text(response) }),
      );
      // As a gateway says it when nobody is behind it.
      asked.on('error', () => resolve({ status: 502, type: 'text/html', body: '<h1>502 Bad Gateway</h1>' }));
      asked.end(body);
    });
  return startDeployment(forward, options);
}
