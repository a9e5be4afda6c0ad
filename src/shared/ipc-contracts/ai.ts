import { z } from 'zod';
import { MAX_ASSIGNABLE_FIELDS, MAX_TOKEN_LENGTH, MAX_TOKENS, TOKEN_SHAPES } from '../search-tokens.ts';
import { countSchema } from './common.ts';

/** The outside AI tools, in order of preference. */
export const TOOL_IDS = ['jev'] as const;
export const toolIdSchema = z.enum(TOOL_IDS);
export type ToolId = z.infer<typeof toolIdSchema>;

export const toolApiKeySchema = z.object({ tool: toolIdSchema, apiKey: z.string().trim().min(1).max(4096) });
export type ToolApiKey = z.infer<typeof toolApiKeySchema>;

export const aiRunIdSchema = z.string().min(1).max(100);

export interface AiFailure {
  ok: false;
  code: 'too-large' | 'failed' | 'unauthorized' | 'rate-limited' | 'unavailable' | 'cancelled';
  detail: string;
}

/** What becomes of a question to an AI service; failures are expected and never thrown. */
export type AiOutcome<Result> = { ok: true; result: Result } | AiFailure;

export const MAX_TEXT_CHARS = 10_000;
const text = z.string().max(MAX_TEXT_CHARS);
const fieldId = z.string().min(1).max(300);
export const MAX_LABEL_CHARS = 300;
const label = z.string().max(MAX_LABEL_CHARS);
/** "A", "B" and so on, or the word for a record outside every part. */
const partLetter = z.string().min(1).max(10);
/** Source to number of records. */
const countMap = z.record(label, countSchema);
const ruleId = z.string().max(300);
const useCase = z.enum(['person', 'company', 'custom']);

const part = z.object({
  part: partLetter,
  records: countSchema,
  sources: countMap,
  profile: z
    .array(
      z.object({
        field: fieldId,
        values: z.array(z.object({ value: text, records: countSchema, placeholder: z.boolean().optional() })).max(50),
        /** Records without the field. */
        missing: countSchema,
      }),
    )
    .max(300),
});

const link = z.object({
  rules: z.array(ruleId).max(200),
  comparison: z.array(z.object({ field: fieldId, a: text, b: text, status: z.string().max(20) })).max(300),
});

const pair = z.object({
  a: partLetter,
  b: partLetter,
  links: z.array(link).max(200),
  shared: z
    .array(
      z.object({ field: fieldId, values: z.array(z.object({ value: text, a: countSchema, b: countSchema })).max(50) }),
    )
    .max(300),
  disjoint: z.array(fieldId).max(300),
});

const earlierDecision = z.object({
  decidedAt: z.string().max(40),
  decidedBy: z.enum(['person', 'AI', 'process']),
  verdicts: z.array(z.object({ a: partLetter, b: partLetter, kept: z.boolean() })).max(200),
  note: text,
});

/** One review case: the parts of an entity, and what speaks for and against their being one party. */
export const assessmentRequestSchema = z.object({
  runId: aiRunIdSchema,
  request: z.object({
    useCase,
    fields: z.array(z.object({ id: fieldId, label, group: label.optional(), type: z.string().max(40) })).max(300),
    identifying: z.array(fieldId).max(300),
    entity: z.object({ records: countSchema, parts: countSchema, sources: countMap }),
    /** Rule id to description. */
    rules: z.record(ruleId, z.string().max(2000)),
    parts: z.array(part).max(6),
    pairs: z.array(pair).max(15),
    history: z.array(earlierDecision).max(50),
  }),
});
export type AssessmentPayload = z.infer<typeof assessmentRequestSchema>;
export type AssessmentRequest = AssessmentPayload['request'];

export interface AssessmentResult {
  /** The version that answered. */
  model: string;
  /** One for each pair of the request, in its order. */
  pairs: {
    a: string;
    b: string;
    /** From 0, surely different, to 1, surely the same. */
    score: number;
    confidence: number | null;
    /** How likely each of the five levels is, the lowest first; they sum to 1. */
    distribution: number[];
  }[];
}

/** The words of a typed search, and the search fields to put them into. */
export const fieldAssignmentRequestSchema = z.object({
  runId: aiRunIdSchema,
  request: z.object({
    useCase,
    fields: z
      .array(
        z.object({
          id: fieldId,
          label,
          group: label.optional(),
          type: z.enum(['text', 'date', 'datetime', 'number']),
          list: z.boolean(),
        }),
      )
      .min(1)
      .max(MAX_ASSIGNABLE_FIELDS),
    tokens: z
      .array(
        z.object({
          text: z.string().min(1).max(MAX_TOKEN_LENGTH),
          shape: z.enum(TOKEN_SHAPES),
        }),
      )
      .min(1)
      .max(MAX_TOKENS),
  }),
});
export type FieldAssignmentPayload = z.infer<typeof fieldAssignmentRequestSchema>;
export type FieldAssignmentRequest = FieldAssignmentPayload['request'];

export interface FieldAssignmentResult {
  /** The version that answered. */
  model: string;
  /** One for each token of the request, in its order; `field` is one of the request's. */
  tokens: { field: string; confidence: number | null }[];
}
