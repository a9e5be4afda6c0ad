import { setTimeout as sleep } from 'node:timers/promises';

const PARTS = 10;

/**
 * Waits until this process has run for so long. One that was halted, as while the computer sleeps, hears only after its
 * timers what has come meanwhile, and would take it for missing.
 */
export async function hasRunFor(ms: number): Promise<void> {
  for (let part = 0; part < PARTS; part++) await sleep(ms / PARTS);
}
