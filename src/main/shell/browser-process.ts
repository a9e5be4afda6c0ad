import { type ChildProcess, spawn } from 'node:child_process';
import { existsSync, mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Readable, Writable } from 'node:stream';
import { setTimeout as sleep } from 'node:timers/promises';
import { DevToolsConnection, type DevToolsSession } from './devtools-connection.ts';

/** Its first start after that of the computer, or beside much else, may take longer than anybody would expect. */
const ANSWER_LIMIT_MS = 60_000;
const END_LIMIT_MS = 3_000;
const KEPT_ERROR_TEXT = 2_000;

// What a browser does for a browsing person, and a program's window must not: welcome pages, updates, sync, a password
// manager, calls to its maker. The dead proxy stops the calls that have no flag; loopback addresses never take a proxy.
const QUIET_FLAGS = [
  '--no-first-run',
  '--no-default-browser-check',
  '--disable-background-networking',
  '--disable-component-update',
  '--disable-sync',
  '--disable-default-apps',
  '--disable-quic',
  '--disable-domain-reliability',
  '--disable-breakpad',
  '--metrics-recording-only',
  '--disable-search-engine-choice-screen',
  '--hide-crash-restore-bubble',
  '--password-store=basic',
  '--use-mock-keychain',
  '--disable-features=Translate,MediaRouter,OptimizationHints,AutofillServerCommunication',
  '--proxy-server=http://127.0.0.1:9',
];

// On Windows a browser may start itself anew, with other rights or in another mode, and would lose its pipes.
const STAYING_FLAGS = ['--do-not-de-elevate', '--edge-skip-compat-layer-relaunch'];

// Agents steer the page while its window is hidden or minimised.
const AWAKE_FLAGS = [
  '--disable-background-timer-throttling',
  '--disable-backgrounding-occluded-windows',
  '--disable-renderer-backgrounding',
];

const PREFERENCES = {
  credentials_enable_service: false,
  profile: { password_manager_enabled: false },
  translate: { enabled: false },
  autofill: { profile_enabled: false },
};

export interface BrowserOptions {
  path: string;
  /** The browser's own data: storage of the page, caches. */
  folder: string;
  startPage: string;
  windowName: string;
  width: number;
  height: number;
  position?: { x: number; y: number };
  softwareGl: boolean;
  headless: boolean;
  debuggingPort: boolean;
}

export interface BrowserEnd {
  code: number | null;
  signal: NodeJS.Signals | null;
  /** The last lines that it wrote to its standard error. */
  errors: string;
}

export interface BrowserProcess {
  connection: DevToolsConnection;
  page: DevToolsSession;
  /** Also the id of the page's main frame. */
  pageId: string;
  ended: Promise<BrowserEnd>;
  /** Closes the window; a browser that hangs is ended all the same. */
  end(): Promise<void>;
}

export function hasDisplay(): boolean {
  return process.platform !== 'linux' || Boolean(process.env.DISPLAY || process.env.WAYLAND_DISPLAY);
}

function flags(options: BrowserOptions): string[] {
  const { position } = options;
  return [
    ...QUIET_FLAGS,
    ...STAYING_FLAGS,
    ...AWAKE_FLAGS,
    '--remote-debugging-pipe',
    `--user-data-dir=${options.folder}`,
    `--app=${options.startPage}`,
    `--class=${options.windowName}`,
    `--window-size=${options.width},${options.height}`,
    ...(position ? [`--window-position=${position.x},${position.y}`] : []),
    '--enable-unsafe-swiftshader',
    ...(options.softwareGl ? ['--use-gl=angle', '--use-angle=swiftshader'] : []),
    ...(options.headless ? ['--headless', '--screen-info={1920x1080}'] : []),
    ...(options.debuggingPort ? ['--remote-debugging-port=0'] : []),
    // The browser refuses its sandbox to root, and --test-type hides the bar with which it says so.
    ...(process.getuid?.() === 0 ? ['--no-sandbox', '--test-type'] : []),
  ];
}

function prepareFolder(folder: string): void {
  const preferences = join(folder, 'Default', 'Preferences');
  if (existsSync(preferences)) return;
  mkdirSync(join(folder, 'Default'), { recursive: true });
  writeFileSync(preferences, JSON.stringify(PREFERENCES));
}

function endOf(browser: ChildProcess): Promise<BrowserEnd> {
  let errors = '';
  browser.stderr?.setEncoding('utf8').on('data', (text: string) => {
    errors = (errors + text).slice(-KEPT_ERROR_TEXT);
  });
  return new Promise((resolve) => {
    browser.on('error', (error) => resolve({ code: null, signal: null, errors: error.message }));
    browser.on('exit', (code, signal) => resolve({ code, signal, errors }));
  });
}

/** Opens a line to the page of the browser's one window, and ends the browser with that window. */
async function attachToWindow(connection: DevToolsConnection): Promise<{ page: DevToolsSession; pageId: string }> {
  const { browser } = connection;
  for (;;) {
    const { targetInfos } = await browser.send('Target.getTargets');
    const found = targetInfos.find(({ type }) => type === 'page');
    if (!found) {
      await sleep(10);
      continue;
    }
    const { sessionId } = await browser.send('Target.attachToTarget', { targetId: found.targetId, flatten: true });
    // By itself, a browser without a screen and one on macOS goes on without windows.
    browser.on('Target.detachedFromTarget', (event) => {
      if (event.sessionId === sessionId) browser.send('Browser.close').catch(() => {});
    });
    return { page: connection.session(sessionId), pageId: found.targetId };
  }
}

/** Resolves when the window is there. */
export async function startBrowser(options: BrowserOptions): Promise<BrowserProcess> {
  prepareFolder(options.folder);
  const browser = spawn(options.path, flags(options), { stdio: ['ignore', 'ignore', 'pipe', 'pipe', 'pipe'] });
  const ended = endOf(browser);
  // A browser whose pipe has closed goes on without us, and nobody could ever steer its window again.
  const connection = new DevToolsConnection(browser.stdio[3] as Writable, browser.stdio[4] as Readable, () => {
    setTimeout(() => browser.kill('SIGKILL'), END_LIMIT_MS).unref();
  });
  const end = async () => {
    const timer = setTimeout(() => browser.kill('SIGKILL'), END_LIMIT_MS);
    await connection.browser.send('Browser.close').catch(() => {});
    await ended;
    clearTimeout(timer);
  };
  const timer = setTimeout(() => browser.kill('SIGKILL'), ANSWER_LIMIT_MS);
  try {
    return { connection, ended, end, ...(await attachToWindow(connection)) };
  } catch (cause) {
    const { code, signal, errors } = await ended;
    const reason =
      signal === 'SIGKILL'
        ? `does not answer. A company policy may forbid remote debugging, or it may not write to ${options.folder}.`
        : `has ended at its start (${signal ?? code}).`;
    throw new Error(`${options.path} ${reason} ${errors}`, { cause });
  } finally {
    clearTimeout(timer);
  }
}
