import { messageOf } from '../../shared/error-message.ts';
import {
  type AiFailure,
  type AiOutcome,
  type AssessmentPayload,
  type AssessmentResult,
  type FieldAssignmentPayload,
  type FieldAssignmentResult,
  TOOL_IDS,
  type ToolApiKey,
  type ToolId,
} from '../../shared/ipc-contracts/ai.ts';
import type { AssistantState, ToolKeyAnswer, ToolsState } from '../../shared/tools-state.ts';
import { broadcast } from '../broadcast.ts';
import { failureText } from '../failure-text.ts';
import { log } from '../logger.ts';
import { hasRunFor } from '../running-time.ts';
import {
  deleteSecret,
  prepareToStore,
  readSecret,
  SecretStoreUnavailableError,
  secretsAvailable,
  toolApiKeyKey,
  writeSecret,
} from '../secrets/secret-store.ts';
import { AI_SERVICE_URL } from '../service-settings.ts';
import * as jevAssessment from './assess.ts';
import * as jevFieldAssignment from './assign-fields.ts';
import { validateKey } from './client.ts';

const PROVIDERS = {
  jev: { validateKey, assess: jevAssessment.assess, assignFields: jevFieldAssignment.assignFields },
} satisfies Record<ToolId, object>;
type Provider = (typeof PROVIDERS)[ToolId];

/** An open keyring answers sooner. A locked one asks for its password, and no page waits for that. */
const KEYRING_PATIENCE_MS = 1_000;

/** The tools that had a key when the store was last read. */
const configured = new Set<ToolId>();
let isAnswerLate = false;
/** What ends the request that is out for a run. */
const inFlight = new Map<string, AbortController>();

async function readConfigured(): Promise<void> {
  for (const id of TOOL_IDS) {
    const key = await readSecret(toolApiKeyKey(id));
    if (key === undefined) configured.delete(id);
    else configured.add(id);
  }
}

/** While the keyring hasn't answered there is no key; once it does, every page is told. */
export async function getToolsState(): Promise<ToolsState> {
  const reading = readConfigured();
  const isRead = await Promise.race([reading.then(() => true), hasRunFor(KEYRING_PATIENCE_MS).then(() => false)]);
  if (!isRead && !isAnswerLate) {
    isAnswerLate = true;
    void reading.then(() => {
      isAnswerLate = false;
      return publish();
    });
  }
  return {
    secretsAvailable: secretsAvailable(),
    tools: TOOL_IDS.map((id) => ({ id, configured: configured.has(id) })),
    ...(!AI_SERVICE_URL && { notInBuild: true }),
  };
}

const assistantOf = ({ tools, notInBuild }: ToolsState): AssistantState =>
  notInBuild ? { available: false, notInBuild } : { available: tools.some((tool) => tool.configured) };

/** For the review's assessor and the search box's assistant alike: the first tool with a key does both. */
export const getAssistantState = async (): Promise<AssistantState> => assistantOf(await getToolsState());

async function publish(): Promise<ToolsState> {
  const state = await getToolsState();
  broadcast('tools.onChanged', state);
  broadcast('reviewAssessor.onChanged', assistantOf(state));
  broadcast('searchAssistant.onChanged', assistantOf(state));
  return state;
}

/** Only a key that the service has accepted takes the place of the one before. */
export async function setToolApiKey({ tool, apiKey }: ToolApiKey): Promise<ToolKeyAnswer> {
  try {
    await prepareToStore();
  } catch {
    await publish();
    return { ok: false, code: 'no-encryption', detail: 'no OS-backed encryption is available' };
  }
  const test = await PROVIDERS[tool].validateKey(apiKey);
  if (test === 'invalid') return { ok: false, code: 'invalid-key', detail: 'the key was refused' };
  if (test === 'unreachable') return { ok: false, code: 'unreachable', detail: 'the service could not be reached' };
  try {
    await writeSecret(toolApiKeyKey(tool), apiKey);
  } catch (error) {
    log.error(`[ai-tools] storing the API key of ${tool} failed:`, error);
    const code = error instanceof SecretStoreUnavailableError ? 'no-encryption' : 'failed';
    return { ok: false, code, detail: failureText(error) };
  }
  return { ok: true, state: await publish() };
}

export async function clearToolApiKey(tool: ToolId): Promise<ToolsState> {
  await deleteSecret(toolApiKeyKey(tool));
  return publish();
}

async function activeTool(): Promise<{ provider: Provider; key: string } | AiFailure> {
  for (const id of TOOL_IDS) {
    const key = await readSecret(toolApiKeyKey(id));
    if (key !== undefined) return { provider: PROVIDERS[id], key };
  }
  if (configured.size === 0) return { ok: false, code: 'unavailable', detail: 'no AI tool is configured' };
  await publish();
  return { ok: false, code: 'unavailable', detail: 'the API key could not be read' };
}

/** A run has one request out at most: a newer one ends the one before. */
async function ask<Result>(
  runId: string,
  what: string,
  operation: (tool: { provider: Provider; key: string }, signal: AbortSignal) => Promise<AiOutcome<Result>>,
): Promise<AiOutcome<Result>> {
  // Before anything is waited for: a cancel in that moment has to find the request.
  const handle = new AbortController();
  cancelRun(runId);
  inFlight.set(runId, handle);
  try {
    const tool = await activeTool();
    if (handle.signal.aborted) return { ok: false, code: 'cancelled', detail: 'cancelled' };
    return 'ok' in tool ? tool : await operation(tool, handle.signal);
  } catch (error) {
    log.error(`[ai-tools] the ${what} failed:`, error);
    return { ok: false, code: 'failed', detail: messageOf(error) };
  } finally {
    if (inFlight.get(runId) === handle) inFlight.delete(runId);
  }
}

export const assess = ({ runId, request }: AssessmentPayload): Promise<AiOutcome<AssessmentResult>> =>
  ask(runId, 'assessor', ({ provider, key }, signal) => provider.assess(key, request, signal));

export const assignFields = ({ runId, request }: FieldAssignmentPayload): Promise<AiOutcome<FieldAssignmentResult>> =>
  ask(runId, 'search assistant', ({ provider, key }, signal) => provider.assignFields(key, request, signal));

export function cancelRun(runId: string): void {
  inFlight.get(runId)?.abort();
}
