import { z } from 'zod';
import { isObject } from '../is-object.ts';
import { withoutUndefined } from './common.ts';

// Arguments that are brought into shape instead of refused.

const anything = z.unknown().optional();

const toText = (value: unknown): string => (value === undefined || value === null ? '' : String(value));
const toTexts = (value: unknown): string[] => (Array.isArray(value) ? value.map(toText) : []);

export const text = anything.transform(toText);
export const trimmedText = anything.transform((value) => toText(value).trim());
export const flag = anything.transform(Boolean);
export const number = anything.transform(Number);
export const texts = anything.transform(toTexts);
/** Trimmed, without the blank ones. */
export const filledTexts = anything.transform((value) =>
  toTexts(value)
    .map((entry) => entry.trim())
    .filter(Boolean),
);

export const record = anything.transform((value) => (isObject(value) ? value : {}));

/** The value, or none where it doesn't fit. */
export const ifValid = <T>(schema: z.ZodType<T>) => schema.optional().catch(undefined);

/** A request's fields, those that are there; the request itself may be missing too. */
export function fields<Shape extends z.ZodRawShape>(shape: Shape) {
  return record.pipe(z.object(shape)).transform(withoutUndefined);
}
