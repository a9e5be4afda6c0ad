import i18next from 'i18next';
import type { BatchProjection } from '../../shared/batch-detail.ts';
import { summarizeSizes } from '../../shared/batch-summary.ts';
import { CAPACITY_LIMIT } from '../../shared/capacity.ts';
import { dateOrdersOf, withYearsFirst } from '../../shared/date-orders.ts';
import { messageOf } from '../../shared/error-message.ts';
import { fileStem } from '../../shared/file-names.ts';
import { MAX_TOLD_FAILURES } from '../../shared/file-profile.ts';
import { inParts } from '../../shared/in-parts.ts';
import type { BatchHistoryEntry } from '../../shared/ipc-contracts/batches.ts';
import type { ColumnMapping, FailedRow, UnreadTimes } from '../../shared/ipc-contracts/common.ts';
import { pause } from '../../shared/pause.ts';
import { mapWithPool } from '../../shared/pool.ts';
import { thinned } from '../../shared/thinned.ts';
import { Turns } from '../../shared/turns.ts';
import { getUseCaseConfig, type UseCaseId } from '../../shared/use-cases.ts';
import { countedIfUnread, type RecordInput, toRecordInput } from '../../shared/vandrel-adapters.ts';
import { type BulkEngine, EngineGoneError } from '../connection/bulk-engine.ts';
import { reopenedEngine } from '../connection/reopened-engine.ts';
import { SETTLE_GRACE_MS, submitRecord, waitForAssemblyReady } from '../connection/vandrel-graphql.ts';
import { vandrelBridge } from '../lib/bridge.ts';
import { track } from '../lib/track.ts';
import { fetchCapacityUsed } from './capacity.ts';
import { seedRecentEntities } from './seed-recent-entities.ts';

const SUBMIT_CONCURRENCY = 16;
/** So many make a short message: a long one holds up the page, and all other calls to the main process. */
const RECORDS_AT_ONCE = 100;
const IDS_AT_ONCE = 2_000;
/** Some are read while the next are written. */
const PARTS_AHEAD = 4;

/** How often an engine is asked that waits for room on its disk. */
const HELD_UP_MS = 2_000;

/** Drawing the counters after each record would take longer than the record. */
export const PROGRESS_MS = 100;

/** A file, and which column of it feeds which field. */
export interface FileImport {
  sourceFilePath: string;
  columnMapping: ColumnMapping;
  fileName: string;
  onProgress?: ((progress: BatchImportProgress) => void) | undefined;
}

export interface BatchImportJob extends FileImport {
  engine: BulkEngine;
  profileId: string;
  useCaseId: UseCaseId;
  /** How long to wait for an engine that ended when it had all records; by default until somebody starts it. */
  engineAwayMs?: number | undefined;
}

export interface BatchImportProgress {
  phase: 'parsing' | 'submitting' | 'finalizing' | 'saving';
  /** With the rows that nobody can read, which count as failed. */
  totalRecords: number;
  recordsAdded: number;
  recordsFailed: number;
  /** Left out for want of capacity. */
  recordsSkipped: number;
  /** What the engine thinks that it still needs. */
  finalizingEtaMinutes: number | null;
  /** For an instance that doesn't answer. */
  isWaiting?: boolean;
  /** What arrived is listed as a dataset, also when the run then fails. */
  isListed?: boolean;
}

export interface BatchImportResult {
  batchId: string;
  totalRecords: number;
  recordsAdded: number;
  recordsFailed: number;
  recordsSkipped: number;
  duplicateGroups: number;
  singletons: number;
  entityIds: string[];
  firstError?: string | undefined;
  unreadTimes?: UnreadTimes | undefined;
}

/**
 * Brings a file's records into the active local profile and lists them as a dataset.
 *
 * The dataset is there before the first record is sent: whenever the run is cut off, what the engine took can be seen and
 * deleted.
 */
export async function runBatchImport(job: BatchImportJob): Promise<BatchImportResult> {
  const batchId = crypto.randomUUID();
  running.set(batchId, job.sourceFilePath);
  try {
    return await importAs(batchId, job);
  } finally {
    running.delete(batchId);
  }
}

/** All records are there, but the engine has not joined them yet: it goes on by itself as soon as it can. */
class UnsettledImportError extends Error {
  override readonly name = 'UnsettledImportError';
  readonly batchId: string;
  /** Its profile was left, or nobody has started it again. */
  readonly isEngineAway: boolean;
  constructor(batchId: string, reason?: Error) {
    super(reason?.message ?? i18next.t('batch.import.engineAway'), { cause: reason });
    this.batchId = batchId;
    this.isEngineAway = !reason;
  }
}

/**
 * For an import that failed only because not all of its records could be joined: resolves once they are, when its profile is
 * back or its disk has room; with null when the dataset was deleted meanwhile. Other jobs can run until then, and
 * `onHeldUp` hears what an engine is waiting for that runs. Any other failure stays one.
 */
export async function settledInTheEnd(
  profileId: string,
  failure: unknown,
  onHeldUp: (reason: Error) => void,
): Promise<{ batchId: string } | null> {
  if (!(failure instanceof UnsettledImportError)) throw failure;
  const { batchId } = failure;
  try {
    for (let reason: UnsettledImportError | undefined = failure; reason; ) {
      if (reason.isEngineAway) {
        running.set(batchId, ''); // another profile may import the same file
      } else {
        running.delete(batchId); // to delete it may be what makes room
        onHeldUp(reason);
        await pause(HELD_UP_MS);
      }
      reason = await settleLater(batchId, { profileId }, () => {});
      const listed = await vandrelBridge().batches.list(profileId);
      if (!listed.some(({ id }) => id === batchId)) return null;
    }
    await project(profileId, batchId);
    return { batchId };
  } finally {
    running.delete(batchId);
  }
}

/** The file of each dataset that is being imported. */
const running = new Map<string, string>();

/** Whether records still come to the dataset. On a full disk, its entry may go on saying so when its import has ended. */
export const isImporting = (batchId: string): boolean => running.has(batchId);
export const isFileImporting = (path: string): boolean => [...running.values()].includes(path);

async function importAs(batchId: string, job: BatchImportJob): Promise<BatchImportResult> {
  const { engine, profileId, useCaseId, sourceFilePath, columnMapping, fileName } = job;
  const startedAt = Date.now();
  const { batches } = vandrelBridge();
  const progress: BatchImportProgress = {
    phase: 'parsing',
    totalRecords: 0,
    recordsAdded: 0,
    recordsFailed: 0,
    recordsSkipped: 0,
    finalizingEtaMinutes: null,
  };
  const tell = () => job.onProgress?.({ ...progress });
  const tellSome = thinned(PROGRESS_MS, tell);
  const report = (change: Partial<BatchImportProgress>) => {
    Object.assign(progress, change);
    tell();
  };

  report({});
  const parsed = await vandrelBridge().fs.parseRecords(sourceFilePath, columnMapping, CAPACITY_LIMIT);
  const room = await readRoom();
  const dateOrders = await dateOrdersOf(parsed.records, getUseCaseConfig(useCaseId));
  let unreadTimes: UnreadTimes | undefined;
  const records = await mapInTurns(parsed.records.slice(0, room), (record) => {
    const dated = withYearsFirst(record, dateOrders);
    unreadTimes = countedIfUnread(unreadTimes, dated.recordedAt);
    return toRecordInput(dated, useCaseId, recordSource(fileName));
  });
  track('Data Upload', { useCase: useCaseId, recordCount: records.length });
  await mapWithPool(inParts(records, IDS_AT_ONCE), PARTS_AHEAD, (part) =>
    batches.reserve(
      profileId,
      batchId,
      part.map(({ id }) => id),
    ),
  ).catch(logFailure('failed to reserve record ids'));

  const counts = {
    totalRecords: records.length + parsed.brokenRows,
    recordsSkipped: parsed.records.length + parsed.moreRecords - records.length,
    recordsFailed: parsed.brokenRows,
  };
  const begun: BatchHistoryEntry = {
    id: batchId,
    profileId,
    useCaseId,
    importState: 'running',
    fileName,
    fileExtension: /\.[^.]*$/.exec(fileName)?.[0] ?? '',
    fileSize: 0,
    columnMapping,
    startedAt,
    completedAt: startedAt,
    currentRecords: 0,
    recordsAdded: 0,
    ...counts,
    duplicateGroups: 0,
    singletons: 0,
    ...(parsed.firstBroken.length > 0 && { failedRows: firstRows(parsed.firstBroken) }),
  };
  const recordsById = new Map(records.map((record) => [record.id, record]));
  await saveDataset(begun, sourceFilePath, [...recordsById.values()]);

  report({ phase: 'submitting', ...counts });
  const submission = await submitAll(engine, useCaseId, records, (added, failed) => {
    progress.recordsAdded = added;
    progress.recordsFailed = parsed.brokenRows + failed;
    tellSome();
  });
  tell();
  const refused = submission.refused.map(({ place, error }) => ({ place: parsed.places[place]!, error }));
  const failedRows = firstRows([...parsed.firstBroken, ...refused]);
  const firstError = submission.lost?.message ?? (failedRows[0] && failedRowText(failedRows[0]));
  const sent = {
    // Until the engine says how many it holds: the others were refused, or it was gone before they came.
    currentRecords: submission.arrived.length,
    recordsAdded: progress.recordsAdded,
    recordsFailed: progress.recordsFailed,
    ...(failedRows.length > 0 && { failedRows }),
  };
  // This program may end while the engine joins them: the next one then knows that all had come.
  if (!submission.lost)
    await batches.save({ entry: { ...begun, ...sent }, sourceFilePath }).catch(logFailure('failed to save the counts'));

  let failure = submission.lost ?? (await settle(batchId, engine, report));
  // An import that never got anywhere leaves no dataset behind: the next try would take it for its own.
  if (submission.lost && submission.arrived.length === 0) {
    await batches.remove(profileId, batchId);
    throw submission.lost;
  }
  report(submission.lost ? { isListed: true } : { phase: 'saving', isListed: true });
  const { importState: _, ...ended } = begun;
  const entry: BatchHistoryEntry = {
    ...ended,
    completedAt: Date.now(),
    ...sent,
    ...(firstError !== undefined && { firstError }),
    ...(unreadTimes && { unreadTimes }),
  };
  // The engine may have taken some whose answers were lost with it.
  if (submission.lost) await batches.save({ entry: { ...entry, importState: 'cut-off' }, sourceFilePath });
  else await saveDataset(entry, sourceFilePath, submission.arrived);
  if (!submission.lost && failure instanceof EngineGoneError) failure = await settleLater(batchId, job, report);

  const projection = await project(profileId, batchId);
  const entities = projection?.entities ?? [];
  await seedRecentEntities(profileId, useCaseId, entities).catch(logFailure('failed to seed recent entities'));
  await vandrelBridge()
    .profileStats.patch(profileId, progress.recordsAdded)
    .catch(logFailure('failed to persist profile stats'));
  if (failure) throw failure;
  return {
    batchId,
    totalRecords: progress.totalRecords,
    recordsAdded: progress.recordsAdded,
    recordsFailed: progress.recordsFailed,
    recordsSkipped: progress.recordsSkipped,
    ...summarizeSizes(entities.map(({ records }) => records.length)),
    entityIds: entities.map(({ id }) => id),
    firstError,
    unreadTimes,
  };
}

async function saveDataset(entry: BatchHistoryEntry, sourceFilePath: string, records: readonly RecordInput[]) {
  const { batches } = vandrelBridge();
  await mapWithPool(inParts(records, RECORDS_AT_ONCE), PARTS_AHEAD, (part) =>
    batches.save({ entry, sourceFilePath, records: part, hasMore: true }),
  );
  await batches.save({ entry, sourceFilePath, records: [] });
}

/** Gives what went wrong, if anything did. */
async function settle(
  batchId: string,
  engine: BulkEngine,
  report: (change: Partial<BatchImportProgress>) => void,
): Promise<EngineGoneError | UnsettledImportError | undefined> {
  report({ phase: 'finalizing' });
  try {
    await waitForAssemblyReady(engine, {
      onPoll: ({ estimatedTimeRemaining }) => report({ finalizingEtaMinutes: estimatedTimeRemaining ?? null }),
    });
  } catch (error) {
    if (error instanceof EngineGoneError) return error;
    const reason = isDiskFull(error) ? i18next.t('status.assembly.diskFullTooltip') : messageOf(error);
    return new UnsettledImportError(batchId, new Error(reason, { cause: error }));
  }
}

/**
 * For an engine that ended while it joined the records: it keeps them all, and the next one goes on. They have to be listed
 * before, since this program may end first.
 */
async function settleLater(
  batchId: string,
  { profileId, engineAwayMs }: Pick<BatchImportJob, 'profileId' | 'engineAwayMs'>,
  report: (change: Partial<BatchImportProgress>) => void,
): Promise<UnsettledImportError | undefined> {
  for (;;) {
    report({ phase: 'finalizing', finalizingEtaMinutes: null });
    const engine = await reopenedEngine(profileId, engineAwayMs);
    if (!engine) return new UnsettledImportError(batchId);
    const failure = await settle(batchId, engine, report).finally(() => engine.close());
    if (!(failure instanceof EngineGoneError)) return failure;
  }
}

async function readRoom(): Promise<number> {
  const used = await fetchCapacityUsed();
  const room = Math.max(0, CAPACITY_LIMIT - used);
  if (room > 0) return room;
  const [usedText, cap] = [used, CAPACITY_LIMIT].map((records) => records.toLocaleString(i18next.language));
  throw new Error(i18next.t('batch.import.capacityReachedError', { used: usedText, cap }));
}

const firstRows = (rows: readonly FailedRow[]) =>
  rows.toSorted((one, other) => one.place - other.place).slice(0, MAX_TOLD_FAILURES);

export const failedRowText = (row: FailedRow): string => i18next.t('batch.import.failedRow', { ...row });

/** The source of records that name none. */
export const recordSource = (fileName: string) => fileStem(fileName) || fileName;

/** Without holding up the page, however many there are. */
async function mapInTurns<Given, Made>(items: readonly Given[], make: (item: Given) => Made): Promise<Made[]> {
  const turns = new Turns();
  const made: Made[] = [];
  for (const item of items) {
    if (turns.isOver) await turns.next();
    made.push(make(item));
  }
  return made;
}

interface Submission {
  /** What the engine holds now, in the file's order, with the cleaned values that it answered. */
  arrived: RecordInput[];
  refused: FailedRow[];
  /** Set when the engine went away or its disk is full: the records after it were never sent. */
  lost?: Error | undefined;
}

async function submitAll(
  engine: BulkEngine,
  useCaseId: UseCaseId,
  records: readonly RecordInput[],
  onAnswer: (added: number, failed: number) => void,
): Promise<Submission> {
  const arrived = new Map<number, RecordInput>();
  const placeOf = new Map<string, number>();
  const stop = new AbortController();
  const submission: Submission = { arrived: [], refused: [] };
  let added = 0;
  let failed = 0;

  // In a random order, records of one part of the file don't reach the engine together.
  await mapWithPool(
    shuffledPlaces(records.length),
    SUBMIT_CONCURRENCY,
    async (place) => {
      const record = records[place]!;
      try {
        const answer = await submitRecord(engine, useCaseId, record);
        const normalized = answer.records.find(({ id }) => id === record.id)?.normalized;
        added += answer.recordsAdded || 1;
        // Two rows may name one record, which then is as the engine heard of it last.
        arrived.delete(placeOf.get(record.id) ?? place);
        placeOf.set(record.id, place);
        arrived.set(place, normalized ? { ...record, normalized } : record);
      } catch (error) {
        const end = endOf(error);
        if (end) {
          submission.lost = end;
          stop.abort();
          return;
        }
        failed++;
        submission.refused.push({ place, error: messageOf(error).replace('input.records[0].', '') || 'Unknown error' });
      }
      onAnswer(added, failed);
    },
    { signal: stop.signal },
  );
  submission.arrived = records.flatMap((_, place) => arrived.get(place) ?? []);
  return submission;
}

/**
 * Set where each other record would fail, too. On a full disk those that came once there is room again would leave a dataset
 * with holes all over the file, and nobody could bring in the missing rows without the others.
 */
function endOf(error: unknown): Error | undefined {
  if (error instanceof EngineGoneError) return error;
  if (isDiskFull(error)) return new Error(i18next.t('main.fileFailure.diskFull'), { cause: error });
}

const isDiskFull = (error: unknown) => messageOf(error).includes('disk is full');

function shuffledPlaces(count: number): number[] {
  const places = Array.from({ length: count }, (_, place) => place);
  for (let last = count - 1; last > 0; last--) {
    const other = Math.floor(Math.random() * (last + 1));
    [places[last], places[other]] = [places[other]!, places[last]!];
  }
  return places;
}

/** How the dataset's records are grouped now; an engine that is gone can't tell. */
async function project(profileId: string, batchId: string): Promise<BatchProjection | null> {
  await pause(SETTLE_GRACE_MS);
  return vandrelBridge()
    .batches.project(profileId, batchId)
    .catch((error) => {
      logFailure('projection failed')(error);
      return null;
    });
}

const logFailure = (what: string) => (error: unknown) => console.error(`[runBatchImport] ${what}`, error);
