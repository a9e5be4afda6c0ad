import type { ExternalSchema } from './external-schema/external-schema.ts';
import type { ExternalInstanceRef, ExternalState } from './external-state.ts';
import type { Profile, RuntimeState } from './ipc-contracts/profiles.ts';
import { getUseCaseConfig, type SchemaConfig, type UseCaseConfig } from './use-cases.ts';

interface ExternalActive {
  kind: 'external';
  instance: ExternalInstanceRef | null;
  status: ExternalState['status'];
  schema: ExternalSchema | null;
  /** The fields of its records; null while none are known. */
  config: SchemaConfig | null;
  ready: boolean;
}

interface LocalActive {
  kind: 'local';
  profile: Profile;
  runtime: RuntimeState;
  config: UseCaseConfig;
  ready: boolean;
  /** Where the engine answers, once it is ready. */
  endpointUrl: string | null;
}

/** The one thing that the program works against. */
export type ActiveConnection = ExternalActive | LocalActive | { kind: 'none' };

export type ReadyConnection =
  | (LocalActive & { ready: true; endpointUrl: string })
  | (ExternalActive & { ready: true; schema: ExternalSchema; config: SchemaConfig });

/** An external instance that is still connecting, or has failed, hides the local profile. */
export function activeConnection(
  external: ExternalState,
  profile: Profile | null | undefined,
  runtime: RuntimeState,
): ActiveConnection {
  const { status, instance, schema } = external;
  if (status !== 'idle') {
    return {
      kind: 'external',
      instance: instance ?? null,
      status,
      schema: schema ?? null,
      config: schema?.record ?? null,
      ready: status === 'ready',
    };
  }
  if (!profile) return { kind: 'none' };
  // While profiles change, the engine of the one before may still answer.
  const endpointUrl = runtime.status === 'ready' && runtime.profileId === profile.id ? runtime.endpointUrl : null;
  const config = getUseCaseConfig(profile.useCaseId);
  return { kind: 'local', profile, runtime, config, ready: endpointUrl !== null, endpointUrl };
}
