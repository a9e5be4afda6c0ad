import { vandrelBridge } from './bridge.ts';

/** Counts the use of a function. The main process bounds what is sent, and sends nothing for users who opted out. */
export function track(event: string, properties: Record<string, string | number | boolean> = {}): void {
  vandrelBridge()
    .analytics.track(event, properties)
    .catch(() => {});
}
