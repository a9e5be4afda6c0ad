/*
 * Starts the shell in the test's own process and connects Playwright to the browser behind it.
 * openTestShell makes a fresh user data folder, bundles the preload script in memory, opens the
 * shell and then its window. Only after that does it connect, because connectToPage reads the port
 * from that folder and takes the first page it finds. Whoever opens a shell must close it, which
 * also removes the folder.
 */
import { mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { chromium, type Page } from 'playwright-core';
import { build, type Rolldown } from 'vite';
import { openShell, type Shell, type ShellOptions } from '../../src/main/shell/shell.ts';
import type { ShellWindow } from '../../src/main/shell/window.ts';
import type { Transport } from '../../src/preload/transport.ts';

declare global {
  /** What the tests' preload script gives the page. */
  var transport: Transport;
}

async function bundledPreload(): Promise<string> {
  // Without `configFile: false` Vite would look for a config file and mix its plugins and output
  // settings into this bundle.
  const [bundle] = (await build({
    configFile: false,
    logLevel: 'error',
    build: {
      write: false,
      minify: false,
      lib: { entry: join(import.meta.dirname, 'preload.ts'), formats: ['iife'], name: 'preload' },
    },
  })) as Rolldown.RolldownOutput[];
  return bundle!.output[0].code;
}

const PAGE = '<!doctype html><title>Workbench</title><body></body>';

/** A page that has crashed answers only to a new connection. */
export async function connectToPage(userData: string): Promise<Page> {
  // The browser writes its port on the first line and a path on the next, so '41234\n/devtools/…'
  // gives 41234.
  const [port] = readFileSync(join(userData, 'browser', 'DevToolsActivePort'), 'utf8').split('\n');
  const browser = await chromium.connectOverCDP(`http://127.0.0.1:${port}`);
  return browser.contexts()[0]!.pages()[0]!;
}

export interface TestShell {
  shell: Shell;
  window: ShellWindow;
  page: Page;
  userData: string;
  logged: string[];
  close(): Promise<void>;
}

interface TestOptions extends Partial<ShellOptions> {
  /** What the page shows. */
  html?: string;
  /** Gives the shell before it has a window. */
  onOpened?: (shell: Shell) => void;
}

/** The real shell with a window of its own. */
export async function openTestShell({ html = PAGE, onOpened, ...options }: TestOptions = {}): Promise<TestShell> {
  const userData = mkdtempSync(join(tmpdir(), 'shell-test-'));
  const logged: string[] = [];
  const shell = await openShell({
    name: 'Workbench',
    userData,
    mode: 'e2e',
    softwareGl: false,
    preload: await bundledPreload(),
    handle: async (_channel, args) => args,
    receive: () => {},
    log: (message) => logged.push(message),
    // Looks at the path alone; a test that passes its own `serve` replaces this one, and `html`
    // then has no effect.
    serve: async (url) =>
      url.pathname === '/'
        ? { type: 'text/html; charset=utf-8', body: html }
        : { status: 404, type: 'text/plain', body: '' },
    ...options,
  });
  // Comes before createWindow, so a handler can already use the shell while the page loads and the
  // window is still awaited.
  onOpened?.(shell);
  const window = await shell.createWindow({ width: 1200, height: 700, minWidth: 960, minHeight: 600 });
  return {
    shell,
    window,
    page: await connectToPage(userData),
    userData,
    logged,
    async close() {
      await shell.quit();
      // Runs after quit, since files still in use can block removal; the retries cover those that
      // are let go late.
      rmSync(userData, { recursive: true, force: true, maxRetries: 20 });
    },
  };
}
