import type { DatasetsStatus, SourceOverlapAggregate } from '../../shared/external-datasets.ts';
import { pause } from '../../shared/pause.ts';
import { externalConnection } from '../external/external-connection.ts';
import { requireReadyConnection } from '../services/connection.ts';
import type { ToolCall } from './framework.ts';

const READY_TIMEOUT_MS = 600_000;
const POLL_MS = 1000;

const PHASE_HINTS: { readonly [phase in DatasetsStatus['phase']]?: string } = {
  checking: 'still checking whether the instance has analytics enabled',
  running: 'the Athena query is still running',
  downloading: 'the result is still downloading',
};

/** Of a call: how it goes on, and whether anybody still waits for it. */
export type Waiting = Pick<ToolCall, 'signal' | 'notifyProgress'>;

/**
 * Has the connected instance list all its entities, and waits for that: minutes the first time, after that the list is
 * there. Whoever gives up leaves the work to go on, and finds it further the next time.
 */
export async function ensureExternalDatasets({ signal, notifyProgress }: Waiting): Promise<DatasetsStatus> {
  const connection = requireReadyConnection();
  const instance = connection.kind === 'external' ? connection.instance : null;
  const deadline = Date.now() + READY_TIMEOUT_MS;
  // Somebody may have done what the refusal said: without force, the job would stay with its verdict.
  const wasDisabled = externalConnection.datasetsStatus().phase === 'analytics-disabled';
  let status = await externalConnection.datasetsRun(wasDisabled);
  for (let progress = 1; status.phase !== 'ready'; progress++) {
    requireOnTheWay(status);
    const hint = PHASE_HINTS[status.phase] ?? `the job is ${status.phase}`;
    if (Date.now() >= deadline) {
      throw new Error(
        `The instance's entity list is not ready yet — ${hint}. Call this tool again in a moment; the work already done is cached, so a retry resumes rather than restarts.`,
      );
    }
    // Many agents give up after a minute in which they heard nothing.
    notifyProgress({ progress, message: hint });
    await pause(POLL_MS, signal);
    signal.throwIfAborted();
    status = externalConnection.datasetsStatus();
    // The list of another one would pass for that of this one.
    if (status.instanceId !== instance?.instanceId) {
      throw new Error(
        `"${instance?.name}" was disconnected meanwhile. Activate it with vandrel_amblet_activate_profile and call this tool again.`,
      );
    }
  }
  return status;
}

function requireOnTheWay({ phase, error }: DatasetsStatus): void {
  if (phase === 'analytics-disabled') {
    throw new Error(
      "This instance does not have analytics enabled, so its entities cannot be listed. Enable `enableAnalytics` on the instance (Brannick web app) — the Amblet's Datasets page reports the same.",
    );
  }
  if (phase === 'failed') {
    const detail = error?.detail ? `: ${error.detail}` : '';
    throw new Error(`Listing the instance's entities failed (${error?.code ?? 'unknown'})${detail}.`);
  }
}

/** How the sources of the connected instance's records overlap, as soon as its entities are listed. */
export async function readSourceOverlap(call: Waiting): Promise<SourceOverlapAggregate> {
  await ensureExternalDatasets(call);
  const { available, aggregate } = await externalConnection.datasetsOverlap();
  if (available && aggregate) return aggregate;
  throw new Error(
    "This profile has no source field mapped, so its records carry no origin to overlap. Map one with vandrel_amblet_update_profile's `fieldRoles` (or on the profile's edit page).",
  );
}
