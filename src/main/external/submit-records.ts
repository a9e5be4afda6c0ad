import { dateOrdersOf, withYearsFirst } from '../../shared/date-orders.ts';
import { messageOf } from '../../shared/error-message.ts';
import { toInstanceRecord } from '../../shared/external-record.ts';
import type { ExternalSchema } from '../../shared/external-schema.ts';
import type { UnreadTimes } from '../../shared/ipc-contracts/common.ts';
import type {
  ExternalImportProgress,
  ExternalSubmit,
  ExternalSubmitResult,
} from '../../shared/ipc-contracts/external.ts';
import { mapWithPool } from '../../shared/pool.ts';
import { thinned } from '../../shared/thinned.ts';
import { countedIfUnread } from '../../shared/vandrel-adapters.ts';
import { log } from '../logger.ts';
import { SaasApiError } from '../saas/graphql-post.ts';
import { tellInstanceChanged } from './changed-instance.ts';
import { ImportPatience } from './import-patience.ts';
import { type InstanceTarget, instanceGraphql } from './transport.ts';

const CONCURRENCY = 16;
const PROGRESS_MS = 100;
/** How long an import waits for an instance that is silent or throttles. */
const PATIENCE_MS = 2 * 60_000;
/** A record that is sent again takes the place of the one before. */
const RECORD_TIMEOUT_MS = 30_000;

const SUBMIT = `mutation AmbletExternalSubmit($input: SubmitInput!) {
  submit(input: $input) { recordsAdded }
}`;

/** Each other record would fail for the same reason: nobody may send any. */
const endsAll = (error: unknown) => !(error instanceof SaasApiError) || error.status === 401;

/** Sends each record by itself: one that is refused costs no other. Those that were never sent count as failed. */
export async function submitRecords(
  target: InstanceTarget,
  schema: Pick<ExternalSchema, 'input' | 'ingest'>,
  { records, source, importId }: Pick<ExternalSubmit, 'records' | 'source' | 'importId'>,
  onProgress: (progress: ExternalImportProgress) => void,
  { patienceMs = PATIENCE_MS, signal }: { patienceMs?: number; signal?: AbortSignal } = {},
): Promise<ExternalSubmitResult> {
  const total = records.length;
  let added = 0;
  let failed = 0;
  let firstError: string | undefined;
  let unreadTimes: UnreadTimes | undefined;
  const end = new AbortController();
  signal?.addEventListener('abort', () => {
    firstError = messageOf(signal.reason);
    end.abort();
  });
  const patience = new ImportPatience(patienceMs, {
    signal: end.signal,
    onWait: () => onProgress({ importId, total, added, failed, isWaiting: true }),
  });
  const dateOrders = await dateOrdersOf(records, schema.input);
  const tellProgress = thinned(PROGRESS_MS, () => onProgress({ importId, total, added, failed }));

  async function submit(row: ExternalSubmit['records'][number]): Promise<void> {
    const dated = withYearsFirst(row, dateOrders);
    const input = { records: [toInstanceRecord(dated, source, schema)] };
    const send = () =>
      instanceGraphql<{ submit: object | null }>(target, SUBMIT, { input }, { timeoutMs: RECORD_TIMEOUT_MS });
    try {
      const { submit: answer } = await patience.ask(send);
      if (!answer) throw new SaasApiError(200, 'The instance did not say whether it took the record.');
      // Not as many as it says: some count all that they hold, and none when a record takes the place of an earlier one.
      added++;
      unreadTimes = countedIfUnread(unreadTimes, dated.recordedAt);
    } catch (error) {
      failed++;
      firstError ??= messageOf(error);
      if ((endsAll(error) || patience.isOver) && !end.signal.aborted) {
        log.warn(`[external] the import ends after ${added + failed} of ${total} records:`, messageOf(error));
        firstError = messageOf(error);
        end.abort();
      }
    }
    tellProgress();
  }

  onProgress({ importId, total, added, failed });
  await mapWithPool(records, CONCURRENCY, submit, end);
  if (added > 0) tellInstanceChanged();
  return {
    total,
    added,
    failed: total - added,
    ...(firstError !== undefined && { firstError }),
    ...(unreadTimes && { unreadTimes }),
    ...(end.signal.aborted && { isCutOff: true }),
  };
}
