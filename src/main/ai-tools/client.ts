import { z } from 'zod';
import { messageOf } from '../../shared/error-message.ts';
import type { AiFailure } from '../../shared/ipc-contracts/ai.ts';
import { request } from '../internet/request.ts';
import { isRetryable, withRetries } from '../internet/retries.ts';
import { log } from '../logger.ts';
import { parsedJson } from '../parsed-json.ts';
import { AI_SERVICE_URL } from '../service-settings.ts';
import { withoutSecret } from '../without-secret.ts';

// One AI service, called with the user's own key. Requests hold personal data: of their bodies, and of the answers',
// nothing is ever logged.

export const MODEL = 'jev-latest';

/** What the service reads for one question: the state and the question. */
export const MAX_PROMPT_CHARS = 72_000;
export const MAX_REQUEST_CHARS = 150_000;
const QUOTED_CHARS = 300;

/** How sure the service is of an answer; not every one says. */
export const confidenceSchema = z.number().nullable().catch(null);

export interface Question {
  /** A level on an ordered scale, or one of several options. */
  type: 'score' | 'choice';
  instructions: string;
  /** The levels from the lowest up, or the options' descriptions by their ids. */
  criteria: readonly string[] | Record<string, string>;
}

/** One state, and the questions about it. */
export interface SystemOneBody {
  model: typeof MODEL;
  state: object;
  questions: Record<string, Question>;
}

export interface Reply {
  status: number;
  /** Text when the answer was no JSON, undefined when it was empty. */
  body: unknown;
}

export function bodySize({ state, questions }: SystemOneBody): { prompt: number; total: number } {
  const stateSize = JSON.stringify(state).length;
  const sizes = Object.values(questions).map((question) => JSON.stringify(question).length);
  return {
    prompt: stateSize + Math.max(0, ...sizes),
    total: sizes.reduce((sum, size) => sum + size, stateSize),
  };
}

export function bodyFits(body: SystemOneBody): boolean {
  const { prompt, total } = bodySize(body);
  return prompt <= MAX_PROMPT_CHARS && total <= MAX_REQUEST_CHARS;
}

/** One exchange; rejects when no whole answer came. */
async function send(path: string, key: string, payload: object | undefined, signal: AbortSignal): Promise<Response> {
  const startedAt = performance.now();
  const headers = { authorization: `Bearer ${key}` };
  const response = await request(AI_SERVICE_URL + path, { headers, signal, ...(payload && { body: payload }) });
  const elapsedMs = Math.round(performance.now() - startedAt);
  const requestId = response.headers.get('x-typesafe-request-id');
  log.info(
    `[ai-tools] jev ${methodOf(payload)} ${path}: ${response.status} in ${elapsedMs} ms${requestId ? ` (request ${requestId})` : ''}`,
  );
  return response;
}

const isSuccess = (status: number) => status >= 200 && status < 300;
const methodOf = (payload: object | undefined) => (payload ? 'POST' : 'GET');

/** The last reply, whatever its status, or why there was none. Never rejects. */
export async function sendWithRetries(
  path: string,
  key: string,
  payload: object | undefined,
  signal: AbortSignal,
): Promise<Reply | AiFailure> {
  if (!AI_SERVICE_URL) return { ok: false, code: 'unavailable', detail: 'this build names no AI service' };
  try {
    const response = await withRetries(() => send(path, key, payload, signal), signal);
    const text = await response.text();
    return { status: response.status, body: parsedJson(text) ?? (text || undefined) };
  } catch (error) {
    if (signal.aborted) return { ok: false, code: 'cancelled', detail: 'cancelled' };
    const detail = messageOf(error);
    log.warn(`[ai-tools] jev ${methodOf(payload)} ${path}: no answer after retries (${detail})`);
    return { ok: false, code: 'unavailable', detail };
  }
}

export function failureFor({ status, body }: Reply, key: string): AiFailure {
  let code: AiFailure['code'] = 'failed';
  if (status === 401 || status === 403) code = 'unauthorized';
  else if (status === 429) code = 'rate-limited';
  else if (isRetryable(status)) code = 'unavailable';
  if (body === undefined) return { ok: false, code, detail: `HTTP ${status}` };
  const text = withoutSecret(typeof body === 'string' ? body : JSON.stringify(body), key, { shownAs: '[key]' });
  const quoted = text.length > QUOTED_CHARS ? `${text.slice(0, QUOTED_CHARS)}...` : text;
  return { ok: false, code, detail: `HTTP ${status}: ${quoted}` };
}

/**
 * Puts the questions and gives their answers in the same order, each as `answer` reads it. An answer that lacks one, or
 * holds one in another form, fails as a whole: `malformed` says then what it was not.
 */
export async function ask<Answer>(
  { key, body, signal }: { key: string; body: SystemOneBody; signal: AbortSignal },
  { answer, malformed }: { answer: z.ZodType<Answer>; malformed: string },
): Promise<{ ok: true; model: string; answers: Answer[] } | AiFailure> {
  const reply = await sendWithRetries('/systemone', key, body, signal);
  if ('ok' in reply) return reply;
  if (!isSuccess(reply.status)) return failureFor(reply, key);
  const ids = Object.keys(body.questions);
  const answers = z.object(Object.fromEntries(ids.map((id) => [id, answer])));
  const read = z.object({ model: z.string().min(1).catch(MODEL), answers }).safeParse(reply.body);
  if (!read.success) return { ok: false, code: 'failed', detail: malformed };
  return { ok: true, model: read.data.model, answers: ids.map((id) => read.data.answers[id]!) };
}

/** One that no header can carry was never given out by the service, and the error about it would quote it. */
const canBeSent = (key: string) => /^[\x20-\x7e]+$/.test(key);

export async function validateKey(key: string): Promise<'ok' | 'invalid' | 'unreachable'> {
  if (!canBeSent(key)) return 'invalid';
  const reply = await sendWithRetries('/models', key, undefined, new AbortController().signal);
  if ('ok' in reply) return 'unreachable';
  if (isSuccess(reply.status)) return 'ok';
  return reply.status === 401 || reply.status === 403 ? 'invalid' : 'unreachable';
}
