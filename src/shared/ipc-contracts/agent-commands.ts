import { z } from 'zod';

/** What the page answers to the command of an agent. */
export const commandReplySchema = z.object({
  requestId: z.string(),
  ok: z.boolean(),
  data: z.unknown().optional(),
  error: z.string().optional(),
});
export type CommandReply = z.infer<typeof commandReplySchema>;
