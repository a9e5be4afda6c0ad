import { z } from 'zod';

export const inviteFormSchema = z.object({
  email: z
    .string()
    .trim()
    .regex(/^[^\s@]+@[^\s@]+\.[^\s@]+$/, 'organizations.invite.emailInvalid'),
});
export type InviteFormValues = z.infer<typeof inviteFormSchema>;
