import { channelOf } from '../shared/bridge/channel-names.ts';
import type { EventName, EventPayload } from '../shared/channels.ts';

interface Receiver {
  send(event: string, payload: unknown): void;
}

let openWindows: () => readonly Receiver[] = () => [];

/** Start-up says once where the open windows are found. */
export function broadcastTo(windows: () => readonly Receiver[]): void {
  openWindows = windows;
}

/**
 * Tells every open window at once. Nothing is kept for later ones: a page reads a state when it starts and follows its
 * events from then on. An agent's command goes to one window only.
 */
export function broadcast<N extends Exclude<EventName, 'mcpCommand.onRequest'>>(
  event: N,
  payload: EventPayload<N>,
): void {
  for (const window of openWindows()) window.send(channelOf(event), payload);
}
