import { homedir } from 'node:os';
import { join, resolve } from 'node:path';
import { buildMode } from './build-mode.ts';

const DEFAULT_MODES = ['production', 'development'];
const FOLDER_NAME = 'vandrel-amblet';

function platformDataDir(): string {
  switch (process.platform) {
    case 'win32':
      return join(process.env.APPDATA ?? join(homedir(), 'AppData', 'Roaming'), FOLDER_NAME);
    case 'darwin':
      return join(homedir(), 'Library', 'Application Support', FOLDER_NAME);
    default:
      return join(process.env.XDG_CONFIG_HOME || join(homedir(), '.config'), FOLDER_NAME);
  }
}

/**
 * The folder of the settings file and of all data. Every other build mode has one of its own beside the users',
 * so that a test never touches real data.
 */
export const appDataDir: string = process.env.VANDREL_USER_DATA
  ? resolve(process.env.VANDREL_USER_DATA)
  : platformDataDir() + (DEFAULT_MODES.includes(buildMode) ? '' : `-${buildMode}`);
