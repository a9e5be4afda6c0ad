import { spawn, spawnSync } from 'node:child_process';
import { once } from 'node:events';
import { mkdirSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { createInterface } from 'node:readline';

/** A fresh machine has no keyring; tests that need one are skipped there. */
export const hasKeyring =
  spawnSync('sh', ['-c', 'command -v gnome-keyring-daemon && command -v dbus-run-session']).status === 0;

const UNLOCK = "printf 'password\\n' | gnome-keyring-daemon --unlock --components=secrets >/dev/null 2>&1;";

export interface KeyringSession {
  /** Whoever has it is in the session. */
  env: NodeJS.ProcessEnv;
  end(): Promise<void>;
}

/** A desktop session of its own. Its keyring lies in `home`, where the next session finds it again. */
export async function startSession(home: string, { isUnlocked = true } = {}): Promise<KeyringSession> {
  mkdirSync(join(home, '.local/share/keyrings'), { recursive: true });
  const folders = { HOME: home, XDG_RUNTIME_DIR: home, XDG_DATA_HOME: join(home, '.local/share') };
  const script = `${isUnlocked ? UNLOCK : ''} echo "$DBUS_SESSION_BUS_ADDRESS"; exec cat`;
  const session = spawn('dbus-run-session', ['--', 'sh', '-c', script], {
    env: { ...process.env, ...folders },
    stdio: ['pipe', 'pipe', 'ignore'],
  });
  const ended = once(session, 'exit');
  const [address] = await once(createInterface({ input: session.stdout }), 'line');
  return {
    env: { ...folders, DBUS_SESSION_BUS_ADDRESS: address },
    async end() {
      session.stdin.end();
      await ended;
    },
  };
}

/** What a session asks its keyring stands from now on, as it does while nobody answers the prompt for the password. */
export const leaveUnanswered = (home: string) => startForKeyring(home, 'sleep 100');

/** The keyring of a session answers from now on only after longer than its library waits, as after a slow login. */
export const answerLate = (home: string) =>
  startForKeyring(home, 'sleep 3; echo password | gnome-keyring-daemon --foreground --unlock --components=secrets');

/** The session starts this in place of the keyring, and waits for it. */
function startForKeyring(home: string, command: string): () => void {
  const services = join(home, '.local/share/dbus-1/services');
  mkdirSync(services, { recursive: true });
  const service = join(services, 'org.freedesktop.secrets.service');
  writeFileSync(service, `[D-BUS Service]\nName=org.freedesktop.secrets\nExec=/bin/sh -c "${command}"\n`);
  return () => rmSync(service);
}
