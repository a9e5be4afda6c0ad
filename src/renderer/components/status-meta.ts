import './status.css';

export type StatusTone = 'success' | 'warning' | 'destructive' | 'muted';

export type StatusMeta = { tone: StatusTone; dotClass: string; labelKey: string };

/** The colour of a status's words. */
export const TONE_CLASS: Record<StatusTone, string> = {
  success: 'vr-tone-success',
  warning: 'vr-tone-warning',
  destructive: 'vr-tone-destructive',
  muted: 'vr-tone-muted',
};

const READY = meta('success', 'ready', 'vr-pulse-ok');
const STARTING = meta('warning', 'starting');
const STOPPING = meta('warning', 'stopping');
const FAILED = meta('destructive', 'failed');
const IDLE = meta('muted', 'idle');

/** How the state of the local engine or of an external connection is told: what is neither known nor busy is idle. */
export function statusMeta(status?: string): StatusMeta {
  switch (status) {
    case 'ready':
      return READY;
    case 'starting':
    case 'connecting':
      return STARTING;
    case 'stopping':
      return STOPPING;
    case 'failed':
      return FAILED;
    default:
      return IDLE;
  }
}

function meta(tone: StatusTone, state: string, motion = ''): StatusMeta {
  return { tone, dotClass: `vr-dot vr-dot-${tone} ${motion}`.trim(), labelKey: `status.state.${state}` };
}
