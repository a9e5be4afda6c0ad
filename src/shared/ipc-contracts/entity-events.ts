import { z } from 'zod';
import { filledText } from './common.ts';

/** An entity as an event of the engine names it. */
export const entityInfoSchema = z.object({
  id: z.string(),
  recordIDs: z.array(z.string()),
  obsoleteRecordIDs: z.array(z.string()),
});
export type EntityInfo = z.infer<typeof entityInfoSchema>;

export const entityEventDataSchema = z.object({
  entities: z.array(entityInfoSchema),
  obsoleteEntities: z.array(entityInfoSchema),
});

export const entityEventSchema = z.object({
  type: z.enum(['CREATE', 'UPDATE', 'MERGE', 'SPLIT', 'DELETE']),
  timestamp: z.string(),
  data: entityEventDataSchema,
});
export type EntityEvent = z.infer<typeof entityEventSchema>;

/** The old ids of an entity and its new one, or null when it has no successor. */
export const entityRewriteSchema = z.object({ from: z.array(filledText).min(1), to: filledText.nullable() });
export type EntityRewrite = z.infer<typeof entityRewriteSchema>;
