/*
 * Makes sure that a browser is there before the program goes on. If none is found, a Debian or
 * Ubuntu system run as root gets Chromium through apt-get, and a second search decides whether
 * that worked; otherwise the process ends with code 1.
 */
import { spawnSync } from 'node:child_process';
import { readFileSync } from 'node:fs';
import { findBrowser } from '../src/main/shell/find-browser.ts';

function debianPackage(): string | undefined {
  if (process.platform !== 'linux' || process.getuid?.() !== 0) return undefined;
  try {
    const system = readFileSync('/etc/os-release', 'utf8');
    // Ubuntu is asked for first: it also names Debian in ID_LIKE, and would get the wrong package
    // name from the next line.
    if (/^ID="?ubuntu/m.test(system)) return 'chromium-browser';
    return /^ID(_LIKE)?=.*debian/m.test(system) ? 'chromium' : undefined;
  } catch {
    return undefined;
  }
}

/** The window is a browser's: finds it, or installs it where that needs no question. Ends the program otherwise. */
export function ensureBrowser(): void {
  if (findBrowser()) return;
  const name = debianPackage();
  if (name) {
    console.log('Installing Chromium …');
    const env = { ...process.env, DEBIAN_FRONTEND: 'noninteractive' };
    const aptGet = (...args: string[]) =>
      spawnSync('apt-get', ['-qq', ...args], { stdio: ['ignore', 'ignore', 'inherit'], env });
    aptGet('update');
    aptGet('install', '-y', '--no-install-recommends', name);
    if (findBrowser()) return;
  }
  console.error(
    'Vandrel Amblet needs Chromium, Google Chrome or Microsoft Edge: install one of them, then start again.',
  );
  process.exit(1);
}
