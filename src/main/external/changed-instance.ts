import { broadcast } from '../broadcast.ts';

/** An instance tells nobody of its changes. After one of ours, pages read again what they show of it. */
export function tellInstanceChanged(): void {
  broadcast('entityStream.onEvent', { stale: true });
}
