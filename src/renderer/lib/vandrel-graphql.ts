import { type Client, gql, type TypedDocumentNode } from 'urql';
import {
  ASSEMBLY_STATUS_QUERY_STRING,
  type AssemblyStatus,
  type AssemblyWaitOptions,
  waitForAssembly,
} from '../../shared/assembly-wait.ts';
import type { Record } from '../../shared/record-fields.ts';
import type { RecordInput } from '../../shared/vandrel-adapters.ts';
import { batchSubmitMutation, DISASSEMBLE_DATASET_STRING } from '../../shared/vandrel-documents.ts';

// What the page asks of the local engine, as its client takes it.

interface Disassembly {
  input: { recordIDs: string[]; meta?: { user?: string; reason?: string } };
}

/** Removes records of a dataset; `triggered` is false for those that were gone already. */
export const DISASSEMBLE_MUTATION: TypedDocumentNode<{ disassemble: { triggered: boolean } }, Disassembly> =
  gql(DISASSEMBLE_DATASET_STRING);

interface Submission {
  /** One record alone: the engine joins those that come together. */
  input: { records: readonly [RecordInput] };
}

export const batchSubmitDocument = (
  useCaseId: string,
): TypedDocumentNode<{ submit: { recordsAdded: number; records: Record[] } }, Submission> =>
  gql(batchSubmitMutation(useCaseId));

const ASSEMBLY_STATUS_QUERY: TypedDocumentNode<{ metrics: { assemblyStatus: AssemblyStatus } }, object> =
  gql(ASSEMBLY_STATUS_QUERY_STRING);

/** Returns once the engine has joined all that it was sent. */
export function waitForAssemblyReady(client: Client, options?: AssemblyWaitOptions): Promise<void> {
  return waitForAssembly(async () => {
    const { data, error } = await client.query(ASSEMBLY_STATUS_QUERY, {}, { requestPolicy: 'network-only' });
    if (error) throw new Error(`metrics.assemblyStatus query failed: ${error.message}`);
    return data?.metrics.assemblyStatus;
  }, options);
}
