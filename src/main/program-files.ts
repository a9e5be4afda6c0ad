import { readFileSync } from 'node:fs';
import { join } from 'node:path';

/** The program's own folder; the built main process lies as deep in it as its sources do. */
export const programDir = join(import.meta.dirname, '..', '..');

export const pageDir = join(programDir, 'dist', 'page');
export const preloadFile = join(programDir, 'dist', 'preload', 'preload.js');
/** What is shipped beside the program: engines, their configurations, texts. */
export const resourcesDir = join(programDir, 'extra-resources');

export const appVersion: string = JSON.parse(readFileSync(join(programDir, 'package.json'), 'utf8')).version;
