import { z } from 'zod';
import { countSchema, filledText, withoutUndefined } from './common.ts';

export function isHttpUrl(text: string): boolean {
  const url = URL.parse(text);
  return url?.protocol === 'http:' || url?.protocol === 'https:';
}

export const httpUrl = z.string().trim().min(1).max(2048).refine(isHttpUrl, 'must be an http(s) URL');

/** A form sends its empty fields as blank text; to everything behind it they are not set. */
const blankAsAbsent = (text: string) => (text.trim() === '' ? undefined : text);

const optionalHttpUrl = z.string().transform(blankAsAbsent).pipe(httpUrl.optional()).optional();
const optionalClientId = z.string().transform(blankAsAbsent).pipe(z.string().trim().max(255).optional()).optional();
// Not trimmed: a blank may be part of a secret.
const optionalClientSecret = z.string().transform(blankAsAbsent).pipe(z.string().max(4096).optional()).optional();

interface Credentials {
  tokenUrl?: string | undefined;
  clientId?: string | undefined;
}

/** The field that lacks its other half; a deployment has a token endpoint and a client id, or neither. */
export function missingCredential({ tokenUrl, clientId }: Credentials): 'tokenUrl' | 'clientId' | null {
  if (tokenUrl && !clientId) return 'clientId';
  if (clientId && !tokenUrl) return 'tokenUrl';
  return null;
}

function checkCredentialPair(credentials: Credentials, context: z.RefinementCtx): void {
  const missing = missingCredential(credentials);
  if (!missing) return;
  context.addIssue({
    code: 'custom',
    path: [missing],
    message: 'token endpoint and client id must both be set, or both be left empty',
  });
}

export const unmanagedProfileDraftSchema = z
  .object({
    name: z.string().trim().min(1).max(80),
    note: z.string().max(280).optional(),
    apiUrl: httpUrl,
    tokenUrl: optionalHttpUrl,
    clientId: optionalClientId,
  })
  .superRefine(checkCredentialPair)
  .transform(withoutUndefined);
export type UnmanagedProfileDraft = z.infer<typeof unmanagedProfileDraftSchema>;

/** A self-run deployment as it is stored; its client secret lies in the secret store. */
export type UnmanagedProfile = UnmanagedProfileDraft & { id: string; createdAt: number };

/** A connection test before saving. With `profileId`, the secret stored for that profile can serve. */
export const unmanagedProbeSchema = z
  .object({
    apiUrl: httpUrl,
    tokenUrl: optionalHttpUrl,
    clientId: optionalClientId,
    clientSecret: optionalClientSecret,
    name: z.string().max(80).optional(),
    profileId: z.string().min(1).max(64).optional(),
  })
  .superRefine(checkCredentialPair)
  .transform(withoutUndefined);
export type UnmanagedProbe = z.infer<typeof unmanagedProbeSchema>;

const roleField = filledText.nullable().optional();

/** Which instance field plays the role: its name, null when there is none, or left out to detect it. */
export const externalFieldRolesSchema = z
  .object({ source: roleField, recordedAt: roleField })
  .transform(withoutUndefined);
export type ExternalFieldRoles = z.infer<typeof externalFieldRolesSchema>;

export const goldenFieldSelectionSchema = z.object({
  order: z.array(z.string()).optional(),
  hidden: z.array(z.string()).optional(),
  /** How many of the leading fields label an entity. */
  labelCount: countSchema.optional(),
});
export type GoldenFieldSelection = z.infer<typeof goldenFieldSelectionSchema>;

const unmanagedInput = z.object({
  draft: unmanagedProfileDraftSchema,
  clientSecret: optionalClientSecret,
  fieldRoles: externalFieldRolesSchema.optional(),
  goldenFields: goldenFieldSelectionSchema.optional(),
});

function checkSecretHasClient(input: z.infer<typeof unmanagedInput>, context: z.RefinementCtx): void {
  if (!input.clientSecret || (input.draft.tokenUrl && input.draft.clientId)) return;
  context.addIssue({
    code: 'custom',
    path: ['clientSecret'],
    message: 'a client secret needs a token endpoint and a client id',
  });
}

export const unmanagedCreateSchema = unmanagedInput
  .superRefine((input, context) => {
    checkSecretHasClient(input, context);
    if (input.draft.tokenUrl && input.draft.clientId && !input.clientSecret)
      context.addIssue({
        code: 'custom',
        path: ['clientSecret'],
        message: 'a client secret is required for a profile with an OAuth client',
      });
  })
  .transform(withoutUndefined);
export type UnmanagedCreateInput = z.infer<typeof unmanagedCreateSchema>;

/** Without a secret, the stored one stays. */
export const unmanagedUpdateSchema = unmanagedInput
  .extend({ id: z.string().min(1).max(64) })
  .superRefine(checkSecretHasClient)
  .transform(withoutUndefined);
export type UnmanagedUpdateInput = z.infer<typeof unmanagedUpdateSchema>;
