import type { DataExportProgress } from '../../../shared/data-export.ts';
import type { DataExportOptions } from '../../../shared/ipc-contracts/export.ts';
import { isUnmanagedProfileId } from '../../../shared/profile-ids.ts';
import type { SchemaConfig } from '../../../shared/use-cases.ts';
import { DataExportError } from '../../data-export-error.ts';
import { checkAnalytics, runAthenaQuery } from '../../external/analytics.ts';
import { externalConnection } from '../../external/external-connection.ts';
import { getInstanceMetrics } from '../../saas/instances.ts';

/** What a cloud instance has answered to the question for all its records. */
export interface QueriedInstance {
  instanceId: string;
  config: SchemaConfig;
  /** How many records it has; null when nobody knows. */
  total: number | null;
  /** Each row begins with the id of the record's entity. */
  hasEntityIds: boolean;
  downloadURL: string;
}

function connectedInstance(instanceId: string) {
  if (isUnmanagedProfileId(instanceId)) throw new DataExportError('unmanaged');
  try {
    return externalConnection.connected(instanceId);
  } catch (cause) {
    throw new DataExportError('not-connected', undefined, { cause });
  }
}

export async function recordCountOf(instanceId: string): Promise<number | null> {
  connectedInstance(instanceId);
  return (await getInstanceMetrics(instanceId))?.records ?? null;
}

export type QueryState = NonNullable<DataExportProgress['queryState']>;

interface Waiting {
  signal: AbortSignal;
  /** Hears how far the query is. */
  onState: (state: QueryState) => void;
}

/** Takes seconds to minutes. */
export async function queryInstance(
  instanceId: string,
  { enrichEntityId, limit }: Pick<DataExportOptions, 'enrichEntityId' | 'limit'>,
  { signal, onState }: Waiting,
): Promise<QueriedInstance> {
  const { schema } = connectedInstance(instanceId);
  await checkAnalytics(instanceId, signal);
  const columns = enrichEntityId ? 'r.entity_id, r.data' : 'r.data';
  const statement = `SELECT ${columns} FROM records r${limit === null ? '' : ` LIMIT ${limit}`}`;
  const [{ downloadURL }, total] = await Promise.all([
    // An earlier result would lack what has been imported since.
    runAthenaQuery(instanceId, statement, { reuseMinutes: 0, signal, onState }),
    recordCountOf(instanceId),
  ]);
  return { instanceId, config: schema.record, total, hasEntityIds: enrichEntityId, downloadURL };
}

/** Ends the work as soon as the instance is no longer connected. */
export async function whileConnected<T>(
  instanceId: string,
  signal: AbortSignal,
  work: (signal: AbortSignal) => Promise<T>,
): Promise<T> {
  const lost = new AbortController();
  const stopWatching = externalConnection.onStateChange(({ status, instance }) => {
    if (status !== 'ready' || instance?.instanceId !== instanceId) lost.abort();
  });
  try {
    return await work(AbortSignal.any([signal, lost.signal]));
  } catch (cause) {
    const files = cause instanceof DataExportError ? cause.files : [];
    if (signal.aborted) throw new DataExportError('canceled', undefined, { files, cause });
    if (lost.signal.aborted) throw new DataExportError('connection-lost', undefined, { files, cause });
    throw cause;
  } finally {
    stopWatching();
  }
}
