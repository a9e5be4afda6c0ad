import { execFileSync } from 'node:child_process';
import { join } from 'node:path';
import { appDataDir } from '../../src/main/app-data-dir.ts';

/**
 * The process ids of the engines on the folders of profiles, this test's own if no other user data are given, or of those
 * whose ids begin so.
 */
export function runningEngines(profileId = '', userData = appDataDir): number[] {
  return execFileSync('ps', ['-A', '-ww', '-o', 'pid=,args='], { encoding: 'utf8' })
    .split('\n')
    .filter((line) => line.includes(join(userData, 'profiles', profileId)))
    .map((line) => Number.parseInt(line, 10));
}
