import { useCallback, useEffect, useState } from 'react';
import type { DatasetsStatus } from '../../../../shared/external-datasets.ts';
import { vandrelBridge } from '../../../lib/bridge.ts';
import { ipcErrorMessage } from '../../../lib/ipc-error-message.ts';

interface JobOptions {
  /** The instance is connected, and somebody looks at its entities. */
  isOn: boolean;
  /** The instance's own name of it. */
  sourceField: string | null;
}

/** The job of the main process that lists all entities of an instance: started as soon as it is on, and followed. */
export function useDatasetsJob(instanceId: string, { isOn, sourceField }: JobOptions) {
  const [last, setLast] = useState<DatasetsStatus>();
  useEffect(() => {
    const { datasets } = vandrelBridge().external;
    const stopFollowing = datasets.onProgress(setLast);
    datasets.status().then(
      (first) => setLast((told) => told ?? first),
      () => {}, // the job tells it too, once it runs
    );
    return stopFollowing;
  }, []);

  const run = useCallback(
    async (name: 'run' | 'refresh') => {
      try {
        setLast(await vandrelBridge().external.datasets.run({ force: name === 'refresh' }));
      } catch (error) {
        console.error(`[external-datasets] ${name} failed`, error);
        const detail = ipcErrorMessage(error);
        setLast({ instanceId, phase: 'failed', totalCount: null, error: { code: 'unknown', detail } });
      }
    },
    [instanceId],
  );
  // biome-ignore lint/correctness/useExhaustiveDependencies: the list tells the values of this one field
  useEffect(() => {
    if (isOn) void run('run');
  }, [isOn, sourceField, run]);

  return {
    /** Nothing while the job is at another instance, or at none. */
    status: last?.instanceId === instanceId ? last : undefined,
    refresh: () => void run('refresh'),
  };
}
