import { type SpawnOptions, spawn } from 'node:child_process';
import { dirname } from 'node:path';
import { pathToFileURL } from 'node:url';

/** Resolves when the program has taken the job over; the arguments never pass through a command shell. */
function hand(program: string, args: string[], options: SpawnOptions = {}): Promise<void> {
  return new Promise((resolve, reject) => {
    const child = spawn(program, args, { ...options, stdio: 'ignore', detached: true });
    child.on('error', (cause) => reject(new Error(`"${program}" can't be started.`, { cause })));
    child.on('exit', (code) => {
      // The file manager of Windows ends with 1 also when it has done what it was asked.
      if (code === 0 || process.platform === 'win32') resolve();
      else reject(new Error(`"${program}" has failed (${code}).`));
    });
    child.unref();
  });
}

function openAddress(address: string): Promise<void> {
  switch (process.platform) {
    case 'win32':
      return hand('rundll32', ['url.dll,FileProtocolHandler', address]);
    case 'darwin':
      return hand('open', [address]);
    default:
      return hand('xdg-open', [address]);
  }
}

/** The address as the system browser is given it; throws for one that is not of the web. */
export function webAddress(text: string): string {
  const url = URL.parse(text);
  if (url?.protocol !== 'http:' && url?.protocol !== 'https:') {
    throw new Error(`"${text}" is not an address of the web.`);
  }
  return url.href;
}

/** Takes what `webAddress` gives. */
export const openInBrowser = openAddress;

/** Shows the file in the system's file manager, marked where the manager can do that. */
export async function showItemInFolder(path: string): Promise<void> {
  switch (process.platform) {
    case 'win32':
      // It wants the quotes around the path alone, not around the whole argument.
      return hand('explorer.exe', [`/select,"${path}"`], { windowsVerbatimArguments: true });
    case 'darwin':
      return hand('open', ['-R', path]);
    default: {
      const item = pathToFileURL(path).href.replaceAll(',', '%2C');
      const fileManager = ['--dest=org.freedesktop.FileManager1', '/org/freedesktop/FileManager1'];
      const call = ['org.freedesktop.FileManager1.ShowItems', `array:string:${item}`, 'string:'];
      await hand('dbus-send', ['--session', '--print-reply', ...fileManager, ...call]).catch(() =>
        openAddress(dirname(path)),
      );
    }
  }
}
