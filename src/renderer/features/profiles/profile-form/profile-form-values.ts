/*
 * Translates between a stored profile and the texts that the form edits. `formValues` fills the
 * fields, `profileFormSchema` trims and checks them, and `profileDraft` turns the parsed result
 * into what is stored; given unparsed values, it would keep spaces and store them.
 */
import { z } from 'zod';
import { portFromEndpoint } from '../../../../shared/endpoint.ts';
import { portSchema, useCaseIdSchema } from '../../../../shared/ipc-contracts/common.ts';
import {
  type Profile,
  type ProfileDraft,
  reviewJoinStrategySchema,
} from '../../../../shared/ipc-contracts/profiles.ts';

const ruleIds = z.array(z.string());

/**
 * The digits are tested first because `Number` accepts more than a port should look like: '4e3'
 * would become 4000.
 */
const isPort = (text: string) => /^\d+$/.test(text) && portSchema.safeParse(Number(text)).success;

/** The fields as they are typed. Messages that are keys are shown translated. */
export const profileFormSchema = z.object({
  name: z.string().trim().min(1, 'profiles.form.nameRequired').max(80, 'profiles.form.nameTooLong'),
  note: z.string().trim().max(280, 'profiles.form.descriptionTooLong'),
  useCaseId: useCaseIdSchema,
  dataDir: z.string().trim(),
  port: z
    .string()
    .trim()
    .refine((port) => port === '' || isPort(port), 'profiles.form.portInvalid'),
  disabledRules: z.object({ match: ruleIds, search: ruleIds, related: ruleIds }),
  joinStrategy: reviewJoinStrategySchema,
});
export type ProfileFormValues = z.infer<typeof profileFormSchema>;

/**
 * Shared by all who use it, and a spread copies only the outer object. The lists must therefore be
 * replaced, not changed in place.
 */
export const NO_RULES_DISABLED: ProfileFormValues['disabledRules'] = { match: [], search: [], related: [] };

/**
 * The port falls back from the profile's own to that of its last endpoint, then to ''. The empty
 * lists come first, so a profile that stores only `match` still gets `search` and `related`.
 */
export function formValues(profile?: Profile): ProfileFormValues {
  return {
    name: profile?.name ?? '',
    note: profile?.note ?? '',
    useCaseId: profile?.useCaseId ?? 'person',
    dataDir: profile?.dataDir ?? '',
    port: String(profile?.port ?? portFromEndpoint(profile?.lastEndpoint) ?? ''),
    disabledRules: { ...NO_RULES_DISABLED, ...profile?.disabledRules },
    joinStrategy: profile?.joinStrategy ?? 'merge',
  };
}

/** What to store: an empty field is left out, and the rules are always told, since that is how they are enabled again. */
export function profileDraft(values: ProfileFormValues, id?: string): ProfileDraft {
  const { name, note, useCaseId, dataDir, port, disabledRules, joinStrategy } = values;
  // Spreading '' adds no key, which is how empty fields drop out. Of the rules only lists with ids
  // remain: { match: [], search: ['EMAIL'], related: [] } is stored as { search: ['EMAIL'] }, and
  // no ids at all as {}.
  return {
    ...(id && { id }),
    name,
    useCaseId,
    ...(note && { note }),
    ...(dataDir && { dataDir }),
    ...(port && { port: Number(port) }),
    disabledRules: Object.fromEntries(Object.entries(disabledRules).filter(([, ids]) => ids.length > 0)),
    joinStrategy,
  };
}
