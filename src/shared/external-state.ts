import type { ExternalSchema } from './external-schema/external-schema.ts';
import type { RuleSummary } from './rules.ts';

export type ExternalErrorCode =
  | 'no-secret'
  | 'unreachable'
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
  error?: { code: ExternalErrorCode; detail: string };
}
