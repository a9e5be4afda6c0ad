/*
 * Checks which addresses may go to the system browser, and how a path is handed to the file
 * manager of Windows.
 */
import { mkdtempSync, readFileSync, writeFileSync } from 'node:fs';
import { delimiter, join } from 'node:path';
import { expect, it, vi } from 'vitest';
import { appDataDir } from '../app-data-dir.ts';
import { showItemInFolder, webAddress } from './other-programs.ts';

it('lets only addresses of the web out', () => {
  expect(webAddress('HTTPS://example.org/a b?c="d"')).toBe('https://example.org/a%20b?c=%22d%22');
  for (const address of ['file:///etc/passwd', 'javascript:alert(1)', 'mailto:a@example.org', '--help', '']) {
    expect(() => webAddress(address)).toThrow('is not an address of the web');
  }
});

it.runIf(process.platform === 'linux')('quotes the path alone for the file manager of Windows', async () => {
  const folder = mkdtempSync(join(appDataDir, 'explorer-'));
  const heard = join(folder, 'heard');
  // Stands in for the real program and writes each argument it gets on a line of its own.
  writeFileSync(join(folder, 'explorer.exe'), `#!/bin/sh\nprintf '%s\\n' "$@" > '${heard}'\n`, { mode: 0o755 });
  vi.stubEnv('PATH', folder + delimiter + process.env.PATH);
  const { platform } = process;
  // The platform is read at each call, so changing it here is enough to take the Windows branch.
  Object.defineProperty(process, 'platform', { value: 'win32' });
  try {
    await showItemInFolder('C:\\My data\\people, all.csv');
    // One line means that the path arrived as a single argument despite its spaces and comma.
    expect(readFileSync(heard, 'utf8')).toBe('/select,"C:\\My data\\people, all.csv"\n');
  } finally {
    Object.defineProperty(process, 'platform', { value: platform });
    vi.unstubAllEnvs();
  }
});
