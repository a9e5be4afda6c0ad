import {
  ASSEMBLY_STATUS_QUERY_STRING,
  type AssemblyStatus,
  type AssemblyWaitOptions,
  waitForAssembly,
} from '../../shared/assembly-wait.ts';
import { messageOf } from '../../shared/error-message.ts';
import type { Record } from '../../shared/record-fields.ts';
import type { UseCaseId } from '../../shared/use-cases.ts';
import type { RecordInput } from '../../shared/vandrel-adapters.ts';
import { batchSubmitMutation, DISASSEMBLE_DATASET_STRING } from '../../shared/vandrel-documents.ts';
import { type BulkEngine, EngineGoneError } from './bulk-engine.ts';

// What the page's long jobs ask of the local engine.

/** Submits one record alone: the engine joins those that come together. */
export async function submitRecord(engine: BulkEngine, useCaseId: UseCaseId, record: RecordInput) {
  const { submit } = await engine.ask<{ submit: { recordsAdded: number; records: Record[] } | null }>(
    batchSubmitMutation(useCaseId),
    { input: { records: [record] } },
  );
  if (!submit) throw new Error('submit returned no data');
  return submit;
}

/** Removes records of a dataset; false for those that were gone already. */
export async function disassembleRecords(
  engine: BulkEngine,
  input: { recordIDs: string[]; meta?: { user?: string; reason?: string } },
): Promise<boolean> {
  const { disassemble } = await engine.ask<{ disassemble: { triggered: boolean } }>(DISASSEMBLE_DATASET_STRING, {
    input,
  });
  return disassemble.triggered;
}

/** The engine's last events are still on their way when it says that it has settled. */
export const SETTLE_GRACE_MS = 350;

/** Returns once the engine has joined all that it was sent. One that ends first does so when it next runs. */
export function waitForAssemblyReady(engine: BulkEngine, options?: AssemblyWaitOptions): Promise<void> {
  return waitForAssembly(async () => {
    try {
      const { metrics } = await engine.ask<{ metrics: { assemblyStatus: AssemblyStatus } }>(
        ASSEMBLY_STATUS_QUERY_STRING,
      );
      return metrics.assemblyStatus;
    } catch (error) {
      if (error instanceof EngineGoneError) throw error;
      throw new Error(`metrics.assemblyStatus query failed: ${messageOf(error)}`, { cause: error });
    }
  }, options);
}
