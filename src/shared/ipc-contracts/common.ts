import { z } from 'zod';
import { isObject } from '../is-object.ts';
import { USE_CASE_IDS } from '../use-cases.ts';

export const filledText = z.string().min(1);
/** How many of something, or a time in milliseconds since the epoch. */
export const countSchema = z.int().min(0);
/** One that users may choose: those below belong to the system. */
export const portSchema = z.int().min(1024).max(65_535);

/** A map to any values. Its entries are not walked through: an import sends 100,000 of these at once. */
export const anyRecord = z.custom<Record<string, unknown>>(isObject, 'expected a record');

type WithoutUndefined<T> = { [K in keyof T as undefined extends T[K] ? never : K]: T[K] } & {
  [K in keyof T as undefined extends T[K] ? K : never]?: Exclude<T[K], undefined>;
};

/** Leaves out the members that are `undefined`: some readers ask whether a member is there. */
export function withoutUndefined<T extends object>(value: T): WithoutUndefined<T> {
  return Object.fromEntries(Object.entries(value).filter(([, member]) => member !== undefined)) as WithoutUndefined<T>;
}

export const useCaseIdSchema = z.enum(USE_CASE_IDS);

/** Column of a data file to field id. */
export const columnMappingSchema = z.record(z.string(), z.string());
export type ColumnMapping = z.infer<typeof columnMappingSchema>;

/** A row that didn't become a record. */
export const failedRowSchema = z.object({
  /** Where the user finds it: its line in a text, its row in a sheet, its position in a JSON document. */
  place: countSchema,
  error: z.string(),
});
export type FailedRow = z.infer<typeof failedRowSchema>;

/** Records that came without their time of recording, since nobody can read it. */
export const unreadTimesSchema = z.object({ count: countSchema, example: z.string() });
export type UnreadTimes = z.infer<typeof unreadTimesSchema>;
