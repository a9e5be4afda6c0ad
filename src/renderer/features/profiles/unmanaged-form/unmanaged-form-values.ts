import { z } from 'zod';
import {
  isHttpUrl,
  missingCredential,
  type UnmanagedProfile,
  type UnmanagedProfileDraft,
} from '../../../../shared/ipc-contracts/self-run-profiles.ts';
import { hasClientCredentials } from '../../../../shared/profile-tags.ts';

const URL_INVALID = 'profiles.unmanagedForm.urlInvalid';
const CLIENT_ID_REQUIRED = 'profiles.unmanagedForm.clientIdRequired';
const TOO_LONG = 'profiles.unmanagedForm.tooLong';

const address = z.string().trim().max(2048, TOO_LONG);

/** The fields as they are typed. Messages that are keys are shown translated. */
export const unmanagedFormSchema = z
  .object({
    name: z.string().trim().min(1, 'profiles.form.nameRequired').max(80, 'profiles.form.nameTooLong'),
    note: z.string().max(280, 'profiles.form.descriptionTooLong'),
    apiUrl: address.refine(isHttpUrl, URL_INVALID),
    tokenUrl: address.refine((url) => url === '' || isHttpUrl(url), URL_INVALID),
    clientId: z.string().trim().max(255, TOO_LONG),
    // Not trimmed: a blank may be part of a secret.
    clientSecret: z.string().max(4096, TOO_LONG),
  })
  .superRefine((values, context) => {
    const hasSecretAlone = values.clientSecret.trim() !== '' && values.clientId === '';
    const missing = missingCredential(values) ?? (hasSecretAlone ? 'clientId' : null);
    if (!missing) return;
    const message = missing === 'clientId' ? CLIENT_ID_REQUIRED : URL_INVALID;
    context.addIssue({ code: 'custom', path: [missing], message });
  });
export type UnmanagedFormValues = z.infer<typeof unmanagedFormSchema>;

/** What a connection test is about. */
export const CONNECTION_FIELDS = ['apiUrl', 'tokenUrl', 'clientId', 'clientSecret'] as const;
type ConnectionValues = Pick<UnmanagedFormValues, (typeof CONNECTION_FIELDS)[number]>;

export function formValues(profile?: UnmanagedProfile): UnmanagedFormValues {
  return {
    name: profile?.name ?? '',
    note: profile?.note ?? '',
    apiUrl: profile?.apiUrl ?? '',
    tokenUrl: profile?.tokenUrl ?? '',
    clientId: profile?.clientId ?? '',
    clientSecret: '',
  };
}

/** The same text for the same connection, as it is typed: a blank more makes it another one. */
export function connectionFingerprint(values: ConnectionValues): string {
  return JSON.stringify(CONNECTION_FIELDS.map((field) => values[field]));
}

/** A stored secret is sent only to the server that it was entered for. */
export function lacksSecret(values: ConnectionValues, stored?: UnmanagedProfile): boolean {
  if (values.clientSecret.trim() !== '' || values.tokenUrl.trim() === '') return false;
  const hasStored = stored !== undefined && hasClientCredentials(stored);
  return !hasStored || URL.parse(values.tokenUrl)?.origin !== URL.parse(stored.tokenUrl!)?.origin;
}

export function profileDraft({ name, note, apiUrl, tokenUrl, clientId }: UnmanagedFormValues): UnmanagedProfileDraft {
  return { name, apiUrl, ...(note && { note }), ...(tokenUrl && { tokenUrl }), ...(clientId && { clientId }) };
}
