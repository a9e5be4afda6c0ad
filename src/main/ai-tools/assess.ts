/*
 * Asks the AI service how likely the parts of a review case are one thing, and turns its answer
 * into scores from 0 to 1. A request is tried whole and then in smaller cuts until a body fits;
 * that body goes out with one question per pair. The schema checks each answer against its own
 * probabilities before a score is derived from it.
 */
import { z } from 'zod';
import type { AiOutcome, AssessmentRequest, AssessmentResult } from '../../shared/ipc-contracts/ai.ts';
import { briefingFor } from './assess-briefing.ts';
import { ask, bodyFits, bodySize, confidenceSchema, MAX_PROMPT_CHARS, MODEL, type SystemOneBody } from './client.ts';

/** How many values of a field a case keeps that is too large, one step after the other. */
const PROFILE_STEPS = [8, 5, 3];
const SHARED_STEP = 3;
const SUM_TOLERANCE = 0.02;
const MEAN_TOLERANCE = 0.1;
/** Decimals such as 0.98 aren't exact. */
const ROUNDING = 1e-9;

const LEVELS = ['0', '1', '2', '3', '4'] as const;
const TOP_LEVEL = LEVELS.length - 1;

/**
 * The same index makes the key `pair_1` and the reference to `pairs[1]` in its question, so both
 * must come from the one list that is sent.
 */
function buildSystemOneBody(request: AssessmentRequest): SystemOneBody {
  const { background, levels, question } = briefingFor(request.useCase);
  const { useCase, fields, identifying, entity, rules, parts, pairs, history } = request;
  return {
    model: MODEL,
    state: { background, useCase, fields, identifying, entity, rules, parts, pairs, history },
    questions: Object.fromEntries(
      pairs.map(({ a, b }, index) => [
        `pair_${index}`,
        { type: 'score', instructions: question(index, a, b), criteria: levels },
      ]),
    ),
  };
}

type ValueLists = { values: unknown[] }[];

/**
 * Keeps the first values of each list and copies the lists, so the caller's request stays whole.
 */
const cutValues = <Lists extends ValueLists>(lists: Lists, count: number) =>
  lists.map((list) => ({ ...list, values: list.values.slice(0, count) })) as Lists;

/** The case with ever fewer values; its counts, links and decisions always go out whole. */
function* cuts(request: AssessmentRequest): Generator<AssessmentRequest> {
  yield request;
  let cut = request;
  for (const count of PROFILE_STEPS) {
    cut = { ...cut, parts: cut.parts.map((part) => ({ ...part, profile: cutValues(part.profile, count) })) };
    yield cut;
  }
  // Builds on the last cut, so the profiles are down to three values by now.
  yield { ...cut, pairs: cut.pairs.map((pair) => ({ ...pair, shared: cutValues(pair.shared, SHARED_STEP) })) };
}

const probability = z.number().min(0);
const scoreSchema = z
  .object({
    score: z.number(),
    probabilities: z.object({ 0: probability, 1: probability, 2: probability, 3: probability, 4: probability }),
    confidence: confidenceSchema,
  })
  .transform(({ score, probabilities, confidence }, context) => {
    const likely = LEVELS.map((level) => probabilities[level]);
    const sum = likely.reduce((total, share) => total + share, 0);
    // With a sum of 0 the shares become NaN, but the check of the sum below already refuses such
    // an answer.
    const distribution = likely.map((share) => share / sum);
    const meanLevel = distribution.reduce((total, share, level) => total + share * level, 0);
    const isSound =
      Math.abs(sum - 1) <= SUM_TOLERANCE + ROUNDING && Math.abs(meanLevel - score) <= MEAN_TOLERANCE + ROUNDING;
    // The added issue makes the parse fail, whatever is returned after it.
    if (!isSound) context.addIssue('The probabilities are none, or not those of the score.');
    // A score may lie slightly beyond the top level: 4.05 / 4 is capped at 1.
    return { score: Math.min(1, Math.max(0, score / TOP_LEVEL)), confidence, distribution };
  });

/** How likely every two parts of a review case are one real-world thing, in the words of the AI service. */
export async function assess(
  key: string,
  request: AssessmentRequest,
  signal: AbortSignal,
): Promise<AiOutcome<AssessmentResult>> {
  if (request.pairs.length === 0) return { ok: true, result: { model: MODEL, pairs: [] } };
  // The cuts are made lazily and run from largest to smallest, so the first that fits loses the
  // fewest values and later ones are never built.
  const body = cuts(request).map(buildSystemOneBody).find(bodyFits);
  if (!body) {
    const { prompt } = bodySize(buildSystemOneBody(request));
    const detail = `the case needs ${prompt} characters even trimmed, at most ${MAX_PROMPT_CHARS} fit`;
    return { ok: false, code: 'too-large', detail };
  }
  const outcome = await ask(
    { key, body, signal },
    { answer: scoreSchema, malformed: 'the answer was not a score for every pair' },
  );
  if (!outcome.ok) return outcome;
  const { model, answers } = outcome;
  // Answers are matched to pairs by position alone, so they have to stand in the order of the
  // questions.
  return { ok: true, result: { model, pairs: request.pairs.map(({ a, b }, index) => ({ a, b, ...answers[index]! })) } };
}
