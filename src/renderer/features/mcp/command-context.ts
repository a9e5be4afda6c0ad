import type { AnyRouter, UseNavigateResult } from '@tanstack/react-router';
import type { ActiveConnection } from '../../connection/active-connection.ts';
import type { BulkWork } from '../../connection/use-bulk-work.ts';
import type { ReviewActor, ReviewEngine } from '../../review/engine.ts';
import type { useExplorationWorkspace } from '../workspace/ExplorationWorkspaceProvider.tsx';

/** The page as a command finds it when it arrives. */
export interface CommandHostContext {
  /** The page as it is now, for a command that has waited for the user. */
  latest: () => CommandHostContext;
  connection: ActiveConnection;
  /** Runs a job on the local engine. */
  bulkWork: BulkWork;
  /** Resolves when the route has changed. */
  navigate: UseNavigateResult<string>;
  location: Pick<AnyRouter['state']['location'], 'pathname' | 'search'>;
  workspace: ReturnType<typeof useExplorationWorkspace>;
  /** Of the local profiles. */
  profileIds: () => string[];
  /** The person at the window; null until known. */
  reviewActor: ReviewActor | null;
  reviewEngine: ReviewEngine | null;
}
