/*
 * Turns a tokenised search into a single request with one choice question per token, and the
 * answers back into one field per token. The body is built with full field descriptions first and
 * rebuilt with brief ones only if it is too large; if that doesn't fit either, nothing is sent.
 */
import { z } from 'zod';
import type { AiOutcome, FieldAssignmentRequest, FieldAssignmentResult } from '../../shared/ipc-contracts/ai.ts';
import { ask, bodyFits, bodySize, confidenceSchema, MAX_REQUEST_CHARS, MODEL, type SystemOneBody } from './client.ts';
import { searchBriefingFor } from './search-briefing.ts';

function buildFieldAssignmentBody(
  { useCase, fields, tokens }: FieldAssignmentRequest,
  { isBrief }: { isBrief: boolean },
): SystemOneBody {
  const { background, option, question } = searchBriefingFor(useCase);
  // Each question carries this whole map, so the size grows with tokens times fields.
  const criteria = Object.fromEntries(fields.map((field) => [field.id, option(field, isBrief)]));
  return {
    model: MODEL,
    state: { background, tokens },
    questions: Object.fromEntries(
      tokens.map(({ text }, index) => [
        `token_${index}`,
        { type: 'choice', instructions: question(index, text), criteria },
      ]),
    ),
  };
}

/** Which search field each word of a typed text is meant for. */
export async function assignFields(
  key: string,
  request: FieldAssignmentRequest,
  signal: AbortSignal,
): Promise<AiOutcome<FieldAssignmentResult>> {
  if (request.tokens.length === 0) return { ok: true, result: { model: MODEL, tokens: [] } };
  const full = buildFieldAssignmentBody(request, { isBrief: false });
  const body = bodyFits(full) ? full : buildFieldAssignmentBody(request, { isBrief: true });
  if (!bodyFits(body)) {
    const detail = `the text needs ${bodySize(body).total} characters, at most ${MAX_REQUEST_CHARS} fit`;
    return { ok: false, code: 'too-large', detail };
  }
  // Built from the offered ids, so that one answer outside them makes `ask` reject the whole
  // reply.
  const choice = z.object({ choice: z.enum(request.fields.map(({ id }) => id)), confidence: confidenceSchema });
  const outcome = await ask(
    { key, body, signal },
    { answer: choice, malformed: 'the answer was not a field for every token' },
  );
  if (!outcome.ok) return outcome;
  const { model, answers } = outcome;
  // `ask` keeps the order of the questions, so the answer at index 1 belongs to `tokens[1]`.
  return {
    ok: true,
    result: { model, tokens: answers.map(({ choice: field, confidence }) => ({ field, confidence })) },
  };
}
