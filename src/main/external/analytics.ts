import { pause } from '../../shared/pause.ts';
import { getAuthState } from '../auth/session.ts';
import { isRetryable } from '../internet/retries.ts';
import { saasField } from '../saas/client.ts';
import { SaasApiError } from '../saas/graphql-post.ts';
import { AthenaError } from './analytics-result.ts';

// SQL over all that a cloud instance holds. The account's service runs it and puts the result into a file.

const POLL_MS = 3_000;
/** So many answers in a row may be missing while a query runs. */
const MAX_FAILURES = 2;

const READ_ANALYTICS = `query AmbletInstanceAnalytics($id: ID!) {
  vandRel { instance(id: $id) { enableAnalytics status { state } } }
}`;
const EXECUTE = `mutation AmbletExecuteSQL($id: ID!, $stmt: String!, $reuse: Int) {
  vandRel {
    analytics {
      executeSQL(instanceID: $id, statement: $stmt, resultReuseMaxAgeInMinutes: $reuse) { executionID }
    }
  }
}`;
const READ_EXECUTION = `query AmbletSqlExecution($id: ID!, $exec: String!) {
  vandRel {
    instance(id: $id) { analytics { sqlExecution(executionID: $exec) { status { state } downloadURL resultTime } } }
  }
}`;

/** Fails for an instance that can't be asked. */
export async function checkAnalytics(instanceId: string, signal?: AbortSignal): Promise<void> {
  type Instance = { enableAnalytics?: boolean | null; status?: { state?: string | null } | null };
  const read = () => saasField<Instance | null>(READ_ANALYTICS, { id: instanceId });
  const instance = await unlessAborted(signal, read);
  if (instance?.enableAnalytics !== true) throw new AthenaError('unsupported');
  if (instance.status?.state !== 'READY') throw new AthenaError('not-ready');
}

interface QueryOptions {
  /** An earlier result of the same statement will do when it is no older. */
  reuseMinutes?: number;
  /** Ends the wait at once. The service brings its query to an end by itself. */
  signal?: AbortSignal;
  /** Hears how far the query is, each time that it isn't finished. */
  onState?(state: 'QUEUED' | 'RUNNING'): void;
}

export interface AthenaResult {
  /** For `openAthenaResult`: it lets in whoever has it. */
  downloadURL: string;
  /** In the service's own words. */
  resultTime: string | null;
}

/** Takes as long as the query does: seconds to minutes. */
export async function runAthenaQuery(
  instanceId: string,
  statement: string,
  { reuseMinutes = 60, signal, onState }: QueryOptions = {},
): Promise<AthenaResult> {
  const started = { id: instanceId, stmt: statement, reuse: reuseMinutes };
  const { executeSQL } = await unlessAborted(signal, () => saasField<StartedQuery>(EXECUTE, started));
  const execution = { id: instanceId, exec: executeSQL.executionID };
  const asker = getAuthState().account?.email;
  for (let failures = 0; ; await pause(POLL_MS, signal)) {
    let answer: RunningQuery;
    try {
      answer = await unlessAborted(signal, () => saasField<RunningQuery>(READ_EXECUTION, execution));
      failures = 0;
    } catch (error) {
      // The query goes on at the service, and has cost minutes perhaps. A refused token has a successor by the next time.
      if (!isPassing(error) || getAuthState().account?.email !== asker || ++failures > MAX_FAILURES) throw error;
      continue;
    }
    const { status, downloadURL, resultTime } = answer.analytics.sqlExecution;
    switch (status.state) {
      case 'SUCCEEDED':
        if (!downloadURL) throw new AthenaError('sql-failed');
        return { downloadURL, resultTime: resultTime ?? null };
      case 'FAILED':
      case 'CANCELLED':
        throw new AthenaError('sql-failed');
      default:
        onState?.(status.state === 'RUNNING' ? 'RUNNING' : 'QUEUED');
    }
  }
}

const isPassing = (error: unknown) =>
  error instanceof SaasApiError && (error.status === 0 || error.status === 401 || isRetryable(error.status));

interface StartedQuery {
  executeSQL: { executionID: string };
}

interface RunningQuery {
  analytics: {
    sqlExecution: { status: { state: string }; downloadURL?: string | null; resultTime?: string | null };
  };
}

async function unlessAborted<Answer>(signal: AbortSignal | undefined, ask: () => Promise<Answer>): Promise<Answer> {
  if (!signal) return ask();
  if (signal.aborted) throw new AthenaError('aborted');
  const { promise: aborted, reject } = Promise.withResolvers<never>();
  const giveUp = () => reject(new AthenaError('aborted'));
  signal.addEventListener('abort', giveUp);
  try {
    return await Promise.race([ask(), aborted]);
  } finally {
    signal.removeEventListener('abort', giveUp);
  }
}
