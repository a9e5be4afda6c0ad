import type { UsageEvent } from '../../shared/usage-events.ts';
import { vandrelBridge } from './bridge.ts';

/** Counts the use of a function. The main process bounds what is sent, and sends nothing for users who opted out. */
export function track(...[event, properties]: UsageEvent): void {
  vandrelBridge()
    .analytics.track(event, { ...properties })
    .catch(() => {});
}

const waiting = new Map<string, ReturnType<typeof setTimeout>>();

/** Counts once when the key has stayed quiet for so long: a word typed is one use, not one for each letter. */
export function trackDebounced(key: string, waitMs: number, ...event: UsageEvent): void {
  clearTimeout(waiting.get(key));
  const timer = setTimeout(() => {
    waiting.delete(key);
    track(...event);
  }, waitMs);
  waiting.set(key, timer);
}
