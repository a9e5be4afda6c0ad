/*
 * Trims the typed address before matching it, and reports a mismatch by translation key.
 */
import { z } from 'zod';
import { EMAIL_PATTERN } from '../email-pattern.ts';

export const inviteFormSchema = z.object({
  email: z.string().trim().regex(EMAIL_PATTERN, 'organizations.invite.emailInvalid'),
});
export type InviteFormValues = z.infer<typeof inviteFormSchema>;
