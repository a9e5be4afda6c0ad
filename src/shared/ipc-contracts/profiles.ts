import { z } from 'zod';
import { countSchema, filledText, portSchema, useCaseIdSchema } from './common.ts';
import type { UnmanagedProfile } from './self-run-profiles.ts';

export const reviewJoinStrategySchema = z.enum(['merge', 'defer']);

const ruleIds = z.array(filledText).optional();

export const profileDraftSchema = z.object({
  /** Left out, a profile is created. */
  id: filledText.optional(),
  name: z.string().min(1).max(80),
  useCaseId: useCaseIdSchema,
  dataDir: z.string().optional(),
  note: z.string().max(280).optional(),
  lastEndpoint: z.string().optional(),
  port: portSchema.optional(),
  disabledRules: z.object({ match: ruleIds, search: ruleIds, related: ruleIds }).optional(),
  joinStrategy: reviewJoinStrategySchema.optional(),
});
export type ProfileDraft = z.infer<typeof profileDraftSchema>;
export type DisabledRules = NonNullable<ProfileDraft['disabledRules']>;

/** A local profile as it is stored; "merge" is the usual join strategy and is left out. */
export type Profile = Omit<ProfileDraft, 'id' | 'joinStrategy'> & { id: string; joinStrategy?: 'defer' };

/** For calls that name one profile or template. */
export const profileIdParamSchema = z.object({
  id: filledText,
  /** Starts the engine on a newly chosen port. */
  freshPort: z.boolean().optional(),
});
export type ProfileIdParam = z.infer<typeof profileIdParamSchema>;

/** Why an engine isn't running, where there is something to do about it. */
export type FailureKind = 'port-conflict' | 'no-engine' | 'disk-full' | 'missing-records' | 'damaged-records';

export type RuntimeState =
  | { status: 'idle' }
  | { status: 'starting'; profileId: string }
  | { status: 'ready'; profileId: string; endpointUrl: string }
  | { status: 'stopping'; profileId: string }
  | {
      status: 'failed';
      profileId: string;
      message: string;
      detail?: string;
      kind?: FailureKind;
      port?: number;
      /** It ended in the middle of its work. */
      wasReady?: true;
    };

export const profileStatsPatchSchema = z.object({ profileId: filledText, recordsAdded: countSchema });
export type ProfileStatsPatch = z.infer<typeof profileStatsPatchSchema>;

export interface ProfileCounts {
  records: number;
  entities: number;
}

export interface ProfilesChangedPayload {
  profiles: Profile[];
  unmanagedProfiles: UnmanagedProfile[];
  attachedInstanceIds: string[];
  activeProfileId: string | null;
  /** A cloud instance that has got this name just now: no list here holds it. */
  renamedInstance?: { id: string; name: string };
}

/** Folders whose records a deleted profile had to leave. */
export interface KeptRecords {
  profileName: string;
  folders: string[];
}
