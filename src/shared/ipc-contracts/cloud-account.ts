import { z } from 'zod';
import { isObject } from '../is-object.ts';
import { fields, filledTexts, ifValid, number, text, trimmedText } from './coerced.ts';
import { filledText } from './common.ts';

const MAX_NAME_LENGTH = 80;

/** What is wrong with the name of an instance or organization. */
function nameFault(what: 'instance' | 'organization', name: string): string | undefined {
  if (name === '') return `${what} name must not be empty`;
  if (name.length > MAX_NAME_LENGTH) return `${what} name must be at most ${MAX_NAME_LENGTH} characters`;
}

const nameOf = (what: 'instance' | 'organization') =>
  trimmedText.refine((name) => !nameFault(what, name), { error: ({ input }) => nameFault(what, input as string) });

export const instanceNameSchema = nameOf('instance');
export const organizationNameSchema = nameOf('organization');
export const transferTargetSchema = trimmedText.refine(Boolean, 'transfer target must not be empty');
export const cloudInstanceIdSchema = trimmedText.refine((id) => /^[a-z]{8}$/.test(id), 'not a Vandrel instance id');
export const memberEmailSchema = trimmedText.refine((email) => /^[^\s@]+@[^\s@]+$/.test(email), 'not an email address');
export const organizationDomainsSchema = filledTexts.refine(
  (domains) => domains.length > 0,
  'an organization needs at least one email domain',
);

export type FeatureFlagChange =
  { key: string; reset: true } | { key: string; type: string; value: boolean | number | string };

/** Passed on as they are: the cloud account checks type and value. */
export const featureFlagChangesSchema = z.custom<FeatureFlagChange[]>(
  (changes) => Array.isArray(changes) && changes.every((change) => isObject(change) && typeof change.key === 'string'),
  'feature flag changes must be a list of changes with a key',
);

export const instanceLocationSchema = fields({ awsRegion: ifValid(z.string()), awsAccount: ifValid(z.string()) });
export type InstanceLocation = z.output<typeof instanceLocationSchema>;

export const organizationChangesSchema = fields({
  name: trimmedText.optional(),
  addDomains: filledTexts,
  removeDomains: filledTexts,
}).superRefine(({ name }, context) => {
  const fault = name === undefined ? undefined : nameFault('organization', name);
  if (fault) context.addIssue(fault);
});
export type OrganizationChanges = z.output<typeof organizationChangesSchema>;

export const memberChangesSchema = fields({
  /** The new role in the organization. */
  role: ifValid(filledText),
  /** Instances to give access to, and to take it from. */
  assign: filledTexts,
  revoke: filledTexts,
  /** A role of null takes the member's own role on the instance away. */
  instanceRoles: z
    .array(fields({ instanceId: trimmedText, role: z.string().nullable().catch(null) }))
    .catch([])
    .transform((roles) => roles.filter(({ instanceId }) => instanceId !== '')),
});
export type SaasMemberChanges = z.output<typeof memberChangesSchema>;

/** Null, or blank, for none. */
export const activeOrganizationSchema = trimmedText.transform((id) => id || null);

/** How many events of the audit log to read at once. */
export const eventLimitSchema = number.transform((limit) => Math.min(100, Math.max(1, Math.trunc(limit || 20))));
export const eventCursorSchema = text.transform((cursor) => cursor || null);

/** An organization that has invited the signed-in user and waits for an answer. */
export interface PendingInvitation {
  organizationId: string;
  name: string;
  invited: string;
}
