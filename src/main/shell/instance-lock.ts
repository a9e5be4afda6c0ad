import { existsSync, mkdirSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { DatabaseSync } from 'node:sqlite';
import { setTimeout as sleep } from 'node:timers/promises';

const CHECK_MS = 150;
/** A running program that is about to end no longer answers. It may have a large dataset to save before it lets go. */
const TAKEOVER_LIMIT_MS = 45_000;
const SQLITE_BUSY = 5;

export interface InstanceLock {
  /** Calls `listener` when the program has been started again with the same user data. */
  onSecondStart(listener: () => void): void;
  /** From now on a second start waits for the end of this program, and runs on its own then. */
  stopAnswering(): void;
}

/**
 * The operating system's lock on an open database: two starts can't both get it, and it ends with the process, however
 * that ends. A file with a process id in it has neither quality.
 */
function tryLock(path: string): DatabaseSync | undefined {
  const database = new DatabaseSync(path);
  try {
    // Without a journal on disk, which a full one has no room for.
    database.exec('PRAGMA journal_mode = MEMORY; BEGIN EXCLUSIVE');
    return database;
  } catch (error) {
    database.close();
    if ((error as { errcode?: number }).errcode === SQLITE_BUSY) return undefined;
    throw error;
  }
}

/** Gives nothing when the program already runs with this user data; its window has come to the front then. */
export async function lockUserData(userData: string): Promise<InstanceLock | undefined> {
  mkdirSync(userData, { recursive: true });
  const lockFile = join(userData, 'running.lock');
  const knock = join(userData, 'second-start');

  let lock = tryLock(lockFile);
  if (!lock) {
    writeFileSync(knock, '');
    const giveUpAt = performance.now() + TAKEOVER_LIMIT_MS;
    while (!lock && performance.now() < giveUpAt) {
      await sleep(CHECK_MS);
      if (!existsSync(knock)) return undefined;
      lock = tryLock(lockFile);
    }
    if (!lock) return undefined;
  }

  const held = lock;
  rmSync(knock, { force: true });
  let timer: NodeJS.Timeout | undefined;
  return {
    onSecondStart(listener) {
      timer = setInterval(() => {
        // The open database is the lock: were it collected as garbage, the lock would be gone.
        if (!held.isOpen || !existsSync(knock)) return;
        try {
          rmSync(knock, { force: true });
        } catch {
          return; // On Windows while somebody has it open: the next look finds it again.
        }
        listener();
      }, CHECK_MS).unref();
    },
    stopAnswering: () => clearInterval(timer),
  };
}
