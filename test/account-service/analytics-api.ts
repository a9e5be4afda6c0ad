import { refuse } from './access.ts';
import type { downloads } from './downloads.ts';

/** Gives what makes the result's CSV file; fails for a statement that it can't run. */
export type RunStatement = (statement: string) => Promise<Content> | Content;
type Content = Parameters<ReturnType<typeof downloads>['offer']>[0];

type QueryState = 'QUEUED' | 'RUNNING' | 'FAILED' | 'CANCELLED';
/**
 * Its answers to the next questions how far a query is, at once or when the test says so, or why it isn't even taken. One
 * without a plan succeeds.
 */
export type PlannedQuery = (QueryState | Promise<QueryState>)[] | { refusal: string };

interface Execution {
  id: string;
  instanceId: string;
  statement: string;
  startedAt: number;
  plan: (QueryState | Promise<QueryState>)[];
  /** Undefined when the statement can't be run. */
  result: Promise<{ downloadURL: string; resultTime: string } | undefined>;
}

/** SQL over all that an instance holds. Results lie behind addresses that carry their own permission. */
export function analyticsApi(offer: (content: Content) => string) {
  /** By the ids of their instances: all others have no analytics. */
  const tables = new Map<string, RunStatement>();
  const executions: Execution[] = [];
  const planned: PlannedQuery[] = [];

  async function run(instanceId: string, statement: string): Promise<Awaited<Execution['result']>> {
    try {
      const content = await tables.get(instanceId)!(statement);
      return { downloadURL: offer(content), resultTime: new Date().toISOString() };
    } catch (error) {
      console.log(`The analytics service can't run a statement: ${error}\n${statement}`);
      return undefined;
    }
  }

  return {
    tables,
    planNext: (plan: PlannedQuery) => void planned.push(plan),

    executeSQL(asked: { instanceID: string; statement: string; resultReuseMaxAgeInMinutes?: number }) {
      const { instanceID: instanceId, statement, resultReuseMaxAgeInMinutes: reuseMinutes = 0 } = asked;
      if (!tables.has(instanceId)) refuse('functionality is not available for instance version');
      const plan = planned.shift() ?? [];
      if ('refusal' in plan) return refuse(plan.refusal);
      const startedAt = Date.now();
      const earlier = executions.findLast(
        (one) =>
          one.instanceId === instanceId &&
          one.statement === statement &&
          startedAt - one.startedAt < reuseMinutes * 60_000,
      );
      const result = earlier?.result ?? run(instanceId, statement);
      const id = crypto.randomUUID();
      executions.push({ id, instanceId, statement, startedAt, plan, result });
      return { executionID: id };
    },

    /** The fields of an instance that tell of it. */
    fieldsOf: (instanceId: string) => ({
      enableAnalytics: tables.has(instanceId),
      analytics: {
        async sqlExecution({ executionID }: { executionID: string }) {
          const execution = executions.find(({ id }) => id === executionID);
          if (execution?.instanceId !== instanceId) return refuse(`there is no execution ${executionID}`);
          const state = await execution.plan.shift();
          if (state) return { status: { state } };
          const result = await execution.result;
          return { status: { state: result ? 'SUCCEEDED' : 'FAILED' }, ...result };
        },
      },
    }),
  };
}
