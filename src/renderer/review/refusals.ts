import { messageOf } from '../../shared/error-message.ts';
import type { RecordLink } from './impact.ts';

// Why the engine refused something. Only the words of its refusal arrive here.

/** Whether the engine refused because an entity is locked. */
export function isEntityBusy(error: unknown): boolean {
  const text = messageOf(error);
  return text.includes('vandrel.entity_busy') || text.includes('vandrel.locked'); // the second from older engines
}

/** Whether the engine refused because the case has been freed since it was claimed here, and maybe claimed by others. */
export function isClaimLost(error: unknown): boolean {
  return messageOf(error).includes('input.lock: ');
}

/** Two records that the engine doesn't join, whatever is decided. */
export interface RefusedJoin extends RecordLink {
  reason: 'contradiction' | 'rejection';
}

/** Whether a decision was refused because it would have joined records that stay apart. */
export function refusedJoin(error: unknown): RefusedJoin | null {
  const [, reason, a, b] = /vandrel\.(contradiction|rejection): "(.+)" and "(.+)" can't/.exec(messageOf(error)) ?? [];
  return reason && a && b ? { reason: reason as RefusedJoin['reason'], a, b } : null;
}
