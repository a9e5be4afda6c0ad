import type { Handler, RequestName } from '../../shared/channels.ts';
import type { Registry } from './registry.ts';

// Calls whose area is still to be built. Those that read answer what is true without it: nothing connected. Whoever
// builds an area deletes its lines here; a call has one handler.

type Interim = { [N in RequestName]?: Handler<N> };

const notConnected = (): never => {
  throw new Error('no external instance is connected');
};

const external: Interim = {
  'external.datasets.status': () => ({ instanceId: null, phase: 'idle', totalCount: null }),
  'external.datasets.run': notConnected,
  'external.datasets.page': notConnected,
  'external.datasets.filter': notConnected,
  'external.datasets.overlap': notConnected,
  'external.datasets.regionPage': notConnected,
};

export function registerNotYet({ handle }: Registry): void {
  for (const [name, handler] of Object.entries(external)) handle(name as RequestName, handler as Handler<RequestName>);
}
