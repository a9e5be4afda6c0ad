import type { InstanceTone } from '../../../shared/saas-account.ts';
import type { RowTone } from './column.ts';

/** The colour of a row's light or rail. */
export const TONE_COLOR: Readonly<Record<RowTone, string>> = {
  success: 'var(--vr-success)',
  warning: 'var(--vr-warning)',
  danger: 'var(--vr-red-hex)',
  info: 'var(--vr-info)',
  neutral: 'var(--vr-border-strong)',
};

/** The light of a cloud instance: the same colours as in the status bar. */
export const LIGHT_TONE: Readonly<Record<InstanceTone, RowTone>> = {
  ready: 'success',
  busy: 'warning',
  error: 'danger',
  neutral: 'neutral',
};
