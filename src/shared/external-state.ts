import type { ConfigSync } from './config-sync.ts';
import type { ExternalSchema } from './external-schema/external-schema.ts';
import type { FieldRolesInfo } from './external-schema/field-roles.ts';
import type { GoldenFieldsInfo } from './external-schema/golden.ts';
import type { RuleSummary } from './rules.ts';

export type ExternalErrorCode =
  | 'no-secret'
  | 'keyring-closed'
  | 'unreachable'
  | 'no-graphql'
  | 'busy'
  | 'redirected'
  | 'bad-credentials'
  | 'no-introspection'
  | 'not-signed-in'
  | 'unauthorized'
  | 'no-schema'
  | 'unknown'
  | 'not-found'
  | 'not-deployed';

/** The instance as it was when the connection began. */
export interface ExternalInstanceRef {
  instanceId: string;
  name: string;
  apiUrl: string;
  hosting?: string;
  /** The account's own, another account's, or a deployment that the user runs. */
  origin: 'saas' | 'attached' | 'unmanaged';
  organizationId?: string;
  noAuth?: true;
}

/** The one connection to an engine that runs elsewhere. A failed connection is a state, not an error. */
export interface ExternalState {
  status: 'idle' | 'connecting' | 'ready' | 'failed';
  instance?: ExternalInstanceRef;
  schema?: ExternalSchema;
  /** Those that its configuration holds. */
  rules?: readonly RuleSummary[];
  /** When its configuration was read last. */
  configSync?: ConfigSync;
  /** Why it failed; of a connection that is ready, why the last call got no answer. */
  error?: ExternalError;
}

/** What its light shows. An instance that is gone stays connected, as it may be back with the next call. */
export function externalLight({ status, error }: ExternalState): ExternalState['status'] {
  return error ? 'failed' : status;
}

export interface ExternalError {
  code: ExternalErrorCode;
  /** In the words of whatever failed. */
  detail: string;
}

/** What a look at a deployment tells before it is saved. */
export type UnmanagedTestResult =
  | {
      ok: true;
      fieldRoles: FieldRolesInfo;
      goldenFields: GoldenFieldsInfo;
      searchFieldCount: number;
      recordFieldCount: number;
    }
  | ({ ok: false } & ExternalError);
