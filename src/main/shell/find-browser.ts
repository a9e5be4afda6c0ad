/*
 * Looks for an installed browser by building a list of candidate paths for the platform and taking
 * the first that is an executable file. The order of the lists is therefore the order of
 * preference.
 */
import { accessSync, constants, statSync } from 'node:fs';
import { homedir } from 'node:os';
import { delimiter, join } from 'node:path';

const LINUX_COMMANDS = [
  'chromium',
  'chromium-browser',
  'google-chrome-stable',
  'google-chrome',
  'microsoft-edge-stable',
  'microsoft-edge',
  'brave-browser',
];
const MAC_PROGRAMS = ['Google Chrome', 'Chromium', 'Microsoft Edge'];
const WINDOWS_PROGRAMS = ['Google\\Chrome\\Application\\chrome.exe', 'Microsoft\\Edge\\Application\\msedge.exe'];

function isProgram(path: string): boolean {
  try {
    // Folders can pass the check for execution too, hence the second check for a file.
    accessSync(path, constants.X_OK);
    return statSync(path).isFile();
  } catch {
    return false;
  }
}

function usualPlaces(): string[] {
  const { env } = process;
  switch (process.platform) {
    case 'win32':
      return [env.ProgramFiles, env['ProgramFiles(x86)'], env.LocalAppData]
        .filter((folder) => folder !== undefined)
        .flatMap((folder) => WINDOWS_PROGRAMS.map((program) => join(folder, program)));
    case 'darwin':
      return MAC_PROGRAMS.flatMap((name) =>
        ['/Applications', join(homedir(), 'Applications')].map((folder) =>
          join(folder, `${name}.app/Contents/MacOS/${name}`),
        ),
      );
    default: {
      const folders = (env.PATH ?? '').split(delimiter).filter((folder) => folder !== '');
      // The command counts before the folder: `chromium` in the last folder of PATH wins over
      // `google-chrome` in the first.
      return LINUX_COMMANDS.flatMap((command) => folders.map((folder) => join(folder, command)));
    }
  }
}

/** The browser that shows the program's window; `VANDREL_BROWSER` names one that lies elsewhere. */
export function findBrowser(): string | undefined {
  const chosen = process.env.VANDREL_BROWSER;
  // A choice that can't be run gives undefined; no other browser is taken in its place.
  if (chosen) return isProgram(chosen) ? chosen : undefined;
  return usualPlaces().find(isProgram);
}
