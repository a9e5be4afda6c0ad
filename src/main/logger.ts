import { appendFileSync, mkdirSync, renameSync, statSync } from 'node:fs';
import { join } from 'node:path';
import { inspect } from 'node:util';
import { appDataDir } from './app-data-dir.ts';

type Level = 'debug' | 'info' | 'warn' | 'error';

const MAX_LOG_BYTES = 5_242_880;
const logDir = join(appDataDir, 'logs');
const logFile = join(logDir, 'main.log');
let writtenBytes: number | undefined;

function appendToFile(line: string): void {
  if (writtenBytes === undefined) {
    mkdirSync(logDir, { recursive: true });
    writtenBytes = statSync(logFile, { throwIfNoEntry: false })?.size ?? 0;
  }
  const size = Buffer.byteLength(line);
  if (writtenBytes > 0 && writtenBytes + size > MAX_LOG_BYTES) {
    try {
      renameSync(logFile, join(logDir, 'main.old.log'));
      writtenBytes = 0;
    } catch {
      // On Windows while somebody reads it: the next line tries again.
    }
  }
  appendFileSync(logFile, line);
  writtenBytes += size;
}

function write(level: Level, message: string, details: unknown[]): void {
  const text = [message, ...details.map((detail) => (typeof detail === 'string' ? detail : inspect(detail)))].join(' ');
  if (level !== 'debug') {
    try {
      appendToFile(`${new Date().toISOString()} ${level} ${text}\n`);
    } catch {
      // A full disk or a read-only folder must not end the program; the console below still has the line.
    }
  }
  console[level](text);
}

/** Every line begins with its area in brackets, as in `log.info('[entity-stream] connected')`. */
export const log = {
  debug: (message: string, ...details: unknown[]) => write('debug', message, details),
  info: (message: string, ...details: unknown[]) => write('info', message, details),
  warn: (message: string, ...details: unknown[]) => write('warn', message, details),
  error: (message: string, ...details: unknown[]) => write('error', message, details),
};
