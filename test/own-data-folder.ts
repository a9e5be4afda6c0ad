import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll } from 'vitest';

// Settings, logs and profiles of main-process code land in the user-data folder: each test file gets its own.
const folder = mkdtempSync(join(tmpdir(), 'vandrel-test-'));
process.env.VANDREL_USER_DATA = folder;
afterAll(() => rmSync(folder, { recursive: true, force: true }));
