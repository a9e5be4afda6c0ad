import { vandrelBridge } from './bridge.ts';

/** Counts the use of a function. The main process bounds what is sent, and sends nothing for users who opted out. */
export function track(event: string, properties: Record<string, string | number | boolean> = {}): void {
  vandrelBridge()
    .analytics.track(event, properties)
    .catch(() => {});
}

const waiting = new Map<string, ReturnType<typeof setTimeout>>();

/** Counts once when the key has stayed quiet for so long: a word typed is one use, not one for each letter. */
export function trackDebounced(key: string, waitMs: number, ...event: Parameters<typeof track>): void {
  clearTimeout(waiting.get(key));
  const timer = setTimeout(() => {
    waiting.delete(key);
    track(...event);
  }, waitMs);
  waiting.set(key, timer);
}
