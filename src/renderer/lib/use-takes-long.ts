import { useSettled } from './use-settled.ts';

const PATIENCE_MS = 10_000;

/** Whether something runs for longer than people wait without a word. */
export function useTakesLong(isRunning: boolean): boolean {
  return useSettled(isRunning, PATIENCE_MS) && isRunning;
}
