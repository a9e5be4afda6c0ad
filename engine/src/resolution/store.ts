import { existsSync, mkdirSync, statSync } from 'node:fs';
import { join } from 'node:path';
import { DatabaseSync, type SQLInputValue, type StatementSync } from 'node:sqlite';
import { setTimeout as sleep } from 'node:timers/promises';
import type { UseCase } from '../record.ts';
import { DiskReserve } from './disk-reserve.ts';

/** The data folder can't be used; the message names it and the reason. */
export class StoreError extends Error {
  override readonly name = 'StoreError';
}

/** A prepared statement whose rows have the form that its text asks for. */
export interface Statement<Row> extends Pick<StatementSync, 'run'> {
  get(...values: SQLInputValue[]): Row | undefined;
  all(...values: SQLInputValue[]): Row[];
}

/** For data that was judged otherwise before: at once, and not only when many others have come. */
const JUDGE_ALL_AGAIN = `UPDATE meta SET value = json_array(value ->> 0, 1000000000)
  WHERE key = 'judged' AND EXISTS (SELECT 1 FROM records);`;

/**
 * Each entry brings the file from the format of its index to the next one; `user_version` tells where a file stands.
 * All that grows with the records is keyed by their order of arrival, so that an import appends to few pages instead of
 * rewriting many.
 */
const UPGRADES = [
  `CREATE TABLE meta (key TEXT PRIMARY KEY, value TEXT NOT NULL) WITHOUT ROWID;
   CREATE TABLE records (arrival INTEGER PRIMARY KEY, version INTEGER NOT NULL, content TEXT NOT NULL, normalized TEXT NOT NULL);
   CREATE TABLE members (record INTEGER PRIMARY KEY, entity TEXT NOT NULL);
   CREATE TABLE edges (later INTEGER, earlier INTEGER, rules TEXT NOT NULL, PRIMARY KEY (later, earlier)) WITHOUT ROWID;
   CREATE TABLE waiting (number INTEGER PRIMARY KEY, record TEXT NOT NULL UNIQUE, content TEXT, normalized TEXT);
   CREATE TABLE verdicts (a TEXT, b TEXT, value TEXT NOT NULL, PRIMARY KEY (a, b)) WITHOUT ROWID;
   CREATE TABLE bonds (a TEXT, b TEXT, value TEXT NOT NULL, PRIMARY KEY (a, b)) WITHOUT ROWID;
   CREATE TABLE removals (number INTEGER PRIMARY KEY, record TEXT NOT NULL, removed_at TEXT NOT NULL, user TEXT, reason TEXT);
   CREATE TABLE events (number INTEGER PRIMARY KEY, type TEXT NOT NULL, timestamp INTEGER NOT NULL, data TEXT NOT NULL,
     ack_token TEXT, hidden_until INTEGER NOT NULL DEFAULT 0, acknowledged INTEGER NOT NULL DEFAULT 0);
   CREATE INDEX event_tokens ON events (ack_token) WHERE ack_token IS NOT NULL;
   CREATE TABLE cases (number INTEGER PRIMARY KEY, id TEXT NOT NULL UNIQUE, kind TEXT NOT NULL, status TEXT NOT NULL,
     created_at TEXT NOT NULL, subject TEXT NOT NULL, actor TEXT, claimed_at TEXT, lock TEXT);
   CREATE INDEX case_status ON cases (status, number);
   CREATE INDEX raised_cases ON cases (subject) WHERE kind = 'raised' AND status = 'OPEN';
   CREATE TABLE case_records (number INTEGER, side INTEGER, record TEXT, PRIMARY KEY (number, side, record)) WITHOUT ROWID;
   CREATE INDEX cases_of_record ON case_records (record);
   CREATE TABLE case_links (number INTEGER, a TEXT, b TEXT, candidate INTEGER NOT NULL, deferred INTEGER NOT NULL,
     rules TEXT NOT NULL, PRIMARY KEY (number, a, b)) WITHOUT ROWID;
   CREATE INDEX case_links_a ON case_links (a);
   CREATE INDEX case_links_b ON case_links (b);
   CREATE TABLE locks (entity TEXT PRIMARY KEY, case_number INTEGER NOT NULL) WITHOUT ROWID;
   CREATE TABLE decisions (number INTEGER PRIMARY KEY, id TEXT NOT NULL, decided_at TEXT NOT NULL, reason TEXT,
     actor TEXT NOT NULL, verdicts TEXT NOT NULL);
   CREATE TABLE decision_records (record TEXT, decision INTEGER, PRIMARY KEY (record, decision)) WITHOUT ROWID;`,
  `ALTER TABLE cases ADD COLUMN points REAL NOT NULL DEFAULT 0;
   DROP INDEX case_status;
   CREATE INDEX case_status ON cases (status, points, number);`,
  `CREATE TABLE undecided (record INTEGER PRIMARY KEY, record_count INTEGER NOT NULL);
   CREATE INDEX undecided_counts ON undecided (record_count);`,
  `DROP TABLE undecided;
   INSERT INTO meta SELECT 'judged', json_array(ifnull(max(arrival), 0), 0) FROM records;`,
  // Whom several decisions had parted, one after the other, only the last of them kept apart.
  `CREATE TEMP TABLE places (id TEXT PRIMARY KEY, entity TEXT) WITHOUT ROWID;
   INSERT OR IGNORE INTO places
     SELECT content ->> 'id', entity FROM records JOIN members ON record = arrival
     WHERE iif(json_valid(content), content ->> 'id', NULL) IN
       (SELECT a FROM verdicts WHERE value = 'unlink' UNION SELECT b FROM verdicts WHERE value = 'unlink');
   UPDATE verdicts SET value = 'reject' WHERE value = 'unlink'
     AND (SELECT entity FROM places WHERE id = a) <> (SELECT entity FROM places WHERE id = b);
   DROP TABLE places;`,
  JUDGE_ALL_AGAIN,
  // Since then, initials, colleagues and names in other scripts are judged otherwise, too.
  JUDGE_ALL_AGAIN,
];

const HELD_ELSEWHERE_MS = 3000;
/** 32 MB: each checkpoint waits for the disk, and an import would wait with it. */
const PAGES_BETWEEN_CHECKPOINTS = 8000;
/** On a full disk, the log has to do with what the reserve has left. */
const PAGES_ON_FULL_DISK = 200;
const SQLITE_BUSY = 5;
const SQLITE_FULL = 13;
const MB = 1024 * 1024;
/** What a checkpoint may have to add to the file, and some for the removal after it. */
const MAX_RESERVE = 34 * MB;

/** The engine's file: one connection, held alone, that every module prepares its own statements on. */
export class Store {
  readonly #db: DatabaseSync;
  readonly #dataDir: string;
  readonly #begin: StatementSync;
  readonly #commit: StatementSync;
  readonly #size: Statement<{ page_count: number; page_size: number }>;
  readonly #reserve: DiskReserve;
  #logPages = PAGES_BETWEEN_CHECKPOINTS;

  private constructor(db: DatabaseSync, dataDir: string) {
    this.#db = db;
    this.#dataDir = dataDir;
    this.#reserve = new DiskReserve(join(dataDir, 'engine.db-reserve'));
    this.#size = this.prepare('SELECT page_count, page_size FROM pragma_page_count, pragma_page_size');
    this.#begin = db.prepare('BEGIN');
    this.#commit = db.prepare('COMMIT');
  }

  static async open(dataDir: string, useCase: UseCase): Promise<Store> {
    const db = await openAlone(dataDir);
    try {
      const store = new Store(db, dataDir);
      store.#upgrade();
      store.#claimFor(useCase);
      return store;
    } catch (error) {
      db.close();
      throw error instanceof StoreError ? error : unusable(dataDir, error);
    }
  }

  prepare<Row = unknown>(sql: string): Statement<Row> {
    return this.#db.prepare(sql) as unknown as Statement<Row>;
  }

  begin(): void {
    this.#begin.run();
  }

  commit(): void {
    this.#commit.run();
  }

  rollBack(): void {
    // Some failures, a full disk among them, end the transaction by themselves.
    if (this.#db.isTransaction) this.#db.exec('ROLLBACK');
  }

  /** After this, even a power cut loses nothing. */
  checkpoint(): void {
    this.#db.exec('PRAGMA wal_checkpoint(TRUNCATE)');
    // Deleted or moved away while it is open, the file takes records as before, and nobody would find them again.
    if (!existsSync(fileIn(this.#dataDir))) {
      throw new StoreError(`the data folder ${this.#dataDir} can't be used: its file has been deleted or moved away`);
    }
  }

  /** False when the disk is too full to add records: they must not take what it needs to delete them. */
  keepsReserve(): boolean {
    const { page_count, page_size } = this.#size.get()!;
    const isKept = this.#reserve.grow(Math.min(Math.ceil((page_count * page_size) / MB + 1) * MB, MAX_RESERVE));
    this.#limitLog(isKept ? PAGES_BETWEEN_CHECKPOINTS : PAGES_ON_FULL_DISK);
    return isKept;
  }

  /** Whether a disk that was full can take records again. */
  hasRoom(): boolean {
    this.#emptyLog();
    return this.keepsReserve() && this.#reserve.hasRoom();
  }

  /** For a change that found the disk full. */
  makeRoom(): void {
    this.#reserve.release();
    this.#limitLog(PAGES_ON_FULL_DISK);
    this.#emptyLog();
  }

  /** Gives back up to 32 MB, unless the file would have to grow by more than there is. */
  #emptyLog(): void {
    try {
      this.#db.exec('PRAGMA wal_checkpoint(TRUNCATE)');
    } catch {}
  }

  #limitLog(pages: number): void {
    if (pages === this.#logPages) return;
    this.#db.exec(`PRAGMA wal_autocheckpoint = ${pages}`);
    this.#logPages = pages;
  }

  /** The error for people, when it is the file that failed. */
  explain(error: unknown): unknown {
    return isStoreFailure(error) ? unusable(this.#dataDir, error) : error;
  }

  close(): void {
    this.#db.close();
  }

  #upgrade(): void {
    const format = this.prepare<{ user_version: number }>('PRAGMA user_version').get()!.user_version;
    if (format > UPGRADES.length) {
      throw new StoreError(`the data folder ${this.#dataDir} was written by a newer version of this program`);
    }
    if (format === UPGRADES.length) return;
    try {
      this.#upgradeFrom(format);
    } catch (error) {
      if (!isDiskFull(error)) throw error;
      this.rollBack();
      this.makeRoom();
      this.#upgradeFrom(format);
    }
  }

  #upgradeFrom(format: number): void {
    this.begin();
    for (const upgrade of UPGRADES.slice(format)) this.#db.exec(upgrade);
    this.#db.exec(`PRAGMA user_version = ${UPGRADES.length}`);
    this.commit();
  }

  #claimFor(useCase: UseCase): void {
    this.#db.prepare(`INSERT OR IGNORE INTO meta VALUES ('useCase', ?)`).run(useCase);
    const stored = this.prepare<{ value: string }>(`SELECT value FROM meta WHERE key = 'useCase'`).get()!.value;
    if (stored !== useCase) {
      throw new StoreError(`the data folder ${this.#dataDir} holds records of the use case ${stored}, not ${useCase}`);
    }
  }
}

export function isDiskFull(error: unknown): boolean {
  return (error as { errcode?: number }).errcode === SQLITE_FULL;
}

/** A full disk, for example: what SQLite says of it holds no record values. */
export function isStoreFailure(error: unknown): error is Error {
  return error instanceof Error && 'errcode' in error;
}

function fileIn(dataDir: string): string {
  return join(dataDir, 'engine.db');
}

async function openAlone(dataDir: string): Promise<DatabaseSync> {
  const deadline = Date.now() + HELD_ELSEWHERE_MS;
  for (;;) {
    let db: DatabaseSync | undefined;
    try {
      mkdirSync(dataDir, { recursive: true });
      const file = fileIn(dataDir);
      const wasEmptied = statSync(file, { throwIfNoEntry: false })?.size === 0;
      db = new DatabaseSync(file, { timeout: 0 });
      db.exec('PRAGMA locking_mode = EXCLUSIVE; PRAGMA journal_mode = WAL; PRAGMA synchronous = NORMAL');
      // Removed people must not stay readable. It makes an import no slower, and a removal writes 5 % more.
      db.exec('PRAGMA secure_delete = ON');
      db.exec(`PRAGMA wal_autocheckpoint = ${PAGES_BETWEEN_CHECKPOINTS}`);
      db.exec('BEGIN IMMEDIATE; COMMIT');
      // Even a new one is never that short: something has emptied it.
      if (wasEmptied) console.error(`[engine] the data file ${file} was empty: if it held records, they are lost`);
      return db;
    } catch (error) {
      db?.close();
      if (!isBusy(error)) throw unusable(dataDir, error);
      if (Date.now() > deadline) throw new StoreError(`the data folder ${dataDir} is held by another engine`);
    }
    await sleep(50);
  }
}

/** The upper bits only say what it is busy with. */
function isBusy(error: unknown): boolean {
  return ((error as { errcode?: number }).errcode ?? 0) % 256 === SQLITE_BUSY;
}

function unusable(dataDir: string, error: unknown): StoreError {
  return new StoreError(`the data folder ${dataDir} can't be used: ${(error as Error).message}`, { cause: error });
}
