import { spawnSync } from 'node:child_process';
import { mkdirSync } from 'node:fs';
import { join } from 'node:path';

/** A fresh machine has no keyring; tests that need one are skipped there. */
export const hasKeyring =
  spawnSync('sh', ['-c', 'command -v gnome-keyring-daemon && command -v dbus-run-session']).status === 0;

/** What a desktop session does at its start. */
export const UNLOCKED = "printf 'password\\n' | gnome-keyring-daemon --unlock --components=secrets >/dev/null 2>&1;";

/** A command line and its environment, for a session of its own whose keyring lies in `home`. */
export function inKeyringSession(home: string, command: string): { command: string[]; env: NodeJS.ProcessEnv } {
  mkdirSync(join(home, '.local/share/keyrings'), { recursive: true });
  return {
    command: ['dbus-run-session', '--', 'sh', '-c', command],
    env: { HOME: home, XDG_RUNTIME_DIR: home, XDG_DATA_HOME: join(home, '.local/share') },
  };
}
