import { z } from 'zod';
import { USE_CASE_IDS } from '../use-cases.ts';

export const filledText = z.string().min(1);
/** How many of something, or a time in milliseconds since the epoch. */
export const countSchema = z.int().min(0);

export const useCaseIdSchema = z.enum(USE_CASE_IDS);

/** Column of a data file to field id. */
export const columnMappingSchema = z.record(z.string(), z.string());
export type ColumnMapping = z.infer<typeof columnMappingSchema>;
