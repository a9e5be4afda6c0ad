/*
 * Answers both fingerprint axes calls from persistence, which reads or stores the value.
 */
import { persistence } from '../persistence/index.ts';
import type { Registry } from './registry.ts';

export function registerFingerprintAxesHandlers({ handle }: Registry): void {
  handle('fingerprintAxes.get', persistence.getFingerprintAxes);
  handle('fingerprintAxes.set', persistence.setFingerprintAxes);
}
