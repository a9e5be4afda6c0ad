import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import type { BridgeHandlers } from './bridge-transport.ts';
import { type BrowserProcess, hasDisplay, startBrowser } from './browser-process.ts';
import { type CredentialEncryption, keyringEncryption } from './credential-encryption.ts';
import type { FileDialogs } from './file-dialogs/file-dialogs.ts';
import { findBrowser } from './find-browser.ts';
import { lockUserData } from './instance-lock.ts';
import { openInBrowser, showItemInFolder, webAddress } from './other-programs.ts';
import { APP_ORIGIN, type ServedResource } from './page-serving.ts';
import { BrowserWindow, type Display, type ShellWindow } from './window.ts';

export interface ShellOptions extends BridgeHandlers {
  /** As people read it in the window's title before the page has loaded. */
  name: string;
  userData: string;
  /** Only `development` has developer tools, only `e2e` opens the debugging port. */
  mode: 'production' | 'development' | 'e2e';
  softwareGl: boolean;
  /** The bundled preload script: it runs in the page before the page's own code. */
  preload: string;
  /** Answers for the page's files, for paths that begin with `/.dud/` and for `avatar:` addresses. */
  serve(url: URL): Promise<ServedResource>;
  /** The language of the shell's own dialogs; asked each time one opens. English when left out. */
  language?: () => 'en' | 'de';
  /** In place of the system browser. In the mode `e2e` addresses are printed unless this takes them. */
  openExternal?: (address: string) => Promise<void>;
  log(message: string): void;
}

export interface WindowOptions {
  width: number;
  height: number;
  /** The window is on the screen before its page: until then it has this theme's colour. */
  theme?: 'light' | 'dark' | 'system';
  /** Where the window stands; left out, the desktop decides. */
  position?: { x: number; y: number };
  maximized?: boolean;
  minWidth: number;
  minHeight: number;
  /** Where a development server has the page. */
  devServerUrl?: string;
}

export interface Clipboard {
  writeText(text: string): Promise<void>;
  /** Takes every kind of image that a browser shows. */
  writeImage(image: Uint8Array): Promise<void>;
}

/** The one door to the desktop: windows, dialogs, clipboard, keyring, other programs. */
export interface Shell {
  createWindow(options: WindowOptions): Promise<ShellWindow>;
  windows(): ShellWindow[];
  /** Empty while no window is open. */
  displays(): Promise<Display[]>;
  readonly clipboard: Clipboard;
  readonly dialogs: FileDialogs;
  readonly secrets: CredentialEncryption;
  /** Opens an address of the web in the system browser; rejects for any other. */
  openExternal(address: string): Promise<void>;
  showItemInFolder(path: string): Promise<void>;
  onAllWindowsClosed(listener: () => void): void;
  /** Closes the window and ends the browser; resolves when both are gone. */
  quit(): Promise<void>;
}

/**
 * When the program already runs with this user data, its window comes to the front and this second start ends here: two
 * programs would overwrite each other's files.
 */
export async function openShell(options: ShellOptions): Promise<Shell> {
  const lock = await lockUserData(options.userData);
  if (!lock) process.exit(0);
  const open = new Set<BrowserWindow>();
  const browsers = new Set<Promise<BrowserProcess>>();
  const closedListeners: (() => void)[] = [];
  const folder = join(options.userData, 'browser');

  lock.onSecondStart(() => {
    for (const window of open.keys()) window.focus().catch(() => {});
  });

  const secrets = keyringEncryption(
    options.mode === 'production' ? options.name : `${options.name} (${options.mode})`,
    options.log,
  );

  const openExternal = async (address: string) => {
    const checked = webAddress(address);
    if (options.openExternal) await options.openExternal(checked);
    else if (options.mode === 'e2e') console.log(`opened outside: ${checked}`);
    else await openInBrowser(checked);
  };

  function anyWindow(): BrowserWindow {
    const [window] = open.keys();
    if (!window) throw new Error('No window is open.');
    return window;
  }

  async function createWindow(wanted: WindowOptions): Promise<ShellWindow> {
    const path = findBrowser();
    if (!path)
      throw new Error(
        'No browser found: install Chromium, Google Chrome or Microsoft Edge, or name one in VANDREL_BROWSER.',
      );
    const headless = !hasDisplay();
    if (headless) options.log('There is no display: the program runs without a visible window.');
    const starting = startBrowser({
      path,
      folder,
      startPage: startPage(options.name, wanted.theme ?? 'system'),
      windowName: options.name,
      width: wanted.width,
      height: wanted.height,
      position: wanted.position,
      softwareGl: options.softwareGl,
      headless,
      debuggingPort: options.mode === 'e2e',
    });
    browsers.add(starting);
    const browser = await starting;
    const window = await BrowserWindow.of(browser, {
      ...options,
      ...wanted,
      openExternal,
      language: options.language ?? (() => 'en'),
      isDevelopment: options.mode === 'development',
      origin: wanted.devServerUrl ? new URL(wanted.devServerUrl).origin : APP_ORIGIN,
    });
    open.add(window);
    browser.ended.then(({ code, signal, errors }) => {
      if (code !== 0) options.log(`The browser has ended (${signal ?? code}). ${errors}`);
      open.delete(window);
      browsers.delete(starting);
      window.hasClosed();
      if (open.size === 0) for (const listener of closedListeners) listener();
    });
    // The page calls and listens before it has loaded, so the window counts as open by now.
    await Promise.race([window.showPage(), browser.ended]);
    if (wanted.maximized) await window.maximize();
    if (options.mode === 'e2e') console.log(`debugging port: ${await debuggingPort(folder)}`);
    return window;
  }

  return {
    createWindow,
    windows: () => [...open.keys()],
    async displays() {
      const [window] = open.keys();
      return window ? window.displays() : [];
    },
    clipboard: {
      writeText: async (text) => anyWindow().writeText(text),
      writeImage: async (image) => anyWindow().writeImage(image),
    },
    dialogs: {
      open: async (asked) => anyWindow().dialogs.open(asked),
      folder: async (asked) => anyWindow().dialogs.folder(asked),
      save: async (asked) => anyWindow().dialogs.save(asked),
    },
    secrets,
    openExternal,
    showItemInFolder,
    onAllWindowsClosed: (listener) => void closedListeners.push(listener),
    async quit() {
      lock.stopAnswering();
      secrets.stopAsking();
      // Also one that is still starting: it would go on for seconds, and the next start would not get its folder.
      const started = await Promise.allSettled(browsers);
      await Promise.all(started.map((start) => start.status === 'fulfilled' && start.value.end()));
    },
  };
}

function startPage(title: string, theme: 'light' | 'dark' | 'system'): string {
  const colorScheme = theme === 'system' ? 'light dark' : theme;
  return `data:text/html,<title>${encodeURIComponent(title)}</title><meta name="color-scheme" content="${colorScheme}">`;
}

/** The end-to-end tests connect to it. */
async function debuggingPort(folder: string): Promise<string | undefined> {
  return (await readFile(join(folder, 'DevToolsActivePort'), 'utf8')).split('\n')[0];
}
