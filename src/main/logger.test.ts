/*
 * Checks that logging survives a failed rotation: both lines must land in the full file.
 */
import { mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, it } from 'vitest';
import { appDataDir } from './app-data-dir.ts';
import { log } from './logger.ts';

it('goes on in a full log that can not be renamed', () => {
  const logs = join(appDataDir, 'logs');
  // A folder under the old log's name makes the rename fail on any platform.
  mkdirSync(join(logs, 'main.old.log'), { recursive: true });
  writeFileSync(join(logs, 'main.log'), 'x'.repeat(5_242_880));
  log.info('[test] first');
  log.info('[test] second');
  expect(readFileSync(join(logs, 'main.log'), 'utf8')).toMatch(
    /^x+\S+ info \[test\] first\n\S+ info \[test\] second\n$/,
  );
});
