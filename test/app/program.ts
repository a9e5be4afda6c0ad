import { type ChildProcess, spawn } from 'node:child_process';
import { once } from 'node:events';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { createInterface } from 'node:readline';
import { type Browser, chromium, type Page } from 'playwright-core';
// What pages have on their window.
import type {} from '../../src/renderer/lib/bridge.ts';
import { PATIENCE_MS } from '../patience.ts';

export const mainFile = join(import.meta.dirname, '..', '..', 'dist', 'e2e', 'main.js');

/** The built program, with its real window, as a user has it; only the debugging port is added. */
export class Program {
  readonly userData: string;
  readonly process: ChildProcess;
  readonly output: string[];
  readonly page: Page;
  /** What the page wrote to its console as errors. */
  readonly pageErrors: string[] = [];
  readonly #browser: Browser;
  readonly #debuggingPort: string;

  private constructor(parts: {
    userData: string;
    process: ChildProcess;
    output: string[];
    browser: Browser;
    page: Page;
    debuggingPort: string;
  }) {
    this.userData = parts.userData;
    this.process = parts.process;
    this.output = parts.output;
    this.page = parts.page;
    this.#browser = parts.browser;
    this.#debuggingPort = parts.debuggingPort;
    this.page.setDefaultTimeout(PATIENCE_MS);
    this.page.on('pageerror', (error) => this.pageErrors.push(String(error.stack ?? error)));
    this.page.on('console', (message) => message.type() === 'error' && this.pageErrors.push(message.text()));
  }

  /** Headless, unless a test needs a real screen. */
  static async start({
    userData = newUserData(),
    env = {},
    command = [process.execPath, mainFile],
  }: {
    userData?: string;
    env?: NodeJS.ProcessEnv;
    command?: string[];
  } = {}) {
    const output: string[] = [];
    const { DISPLAY: _, WAYLAND_DISPLAY: __, ...withoutScreen } = process.env;
    const child = spawn(command[0]!, command.slice(1), {
      // Any free port: others may run beside it.
      env: { ...withoutScreen, VANDREL_USER_DATA: userData, VANDREL_AGENT_PORT: '0', ...env },
      stdio: ['ignore', 'pipe', 'pipe'],
    });
    // One that never shows its page ends as well, and its output tells why.
    const giveUp = setTimeout(() => child.kill('SIGKILL'), PATIENCE_MS).unref();
    const port = await new Promise<string>((resolve, reject) => {
      for (const stream of [child.stdout, child.stderr]) {
        createInterface({ input: stream }).on('line', (line) => {
          output.push(line);
          const found = /^debugging port: (\d+)/.exec(line)?.[1];
          if (found) resolve(found);
        });
      }
      child.once('exit', (code, signal) =>
        reject(new Error(`The program ended with ${signal ?? code}:\n${output.join('\n')}`)),
      );
    });
    clearTimeout(giveUp);
    const browser = await chromium.connectOverCDP(`http://127.0.0.1:${port}`, { timeout: PATIENCE_MS });
    const page = browser.contexts()[0]?.pages()[0];
    if (!page) throw new Error('The program has no window');
    return new Program({ userData, process: child, output, browser, page, debuggingPort: port });
  }

  /**
   * Leaves the page to itself until it has set a title that begins so, and gives the rest of it. Tests hear of each
   * message of the page's sockets, which makes an import many times slower than it is.
   */
  async unwatchedUntilTitle(start: string): Promise<string> {
    await this.#browser.close(); // only the connection
    for (;;) {
      await new Promise((resolve) => setTimeout(resolve, 500));
      const pages = (await (await fetch(`http://127.0.0.1:${this.#debuggingPort}/json/list`)).json()) as {
        title: string;
      }[];
      const title = pages.find((page) => page.title.startsWith(start))?.title;
      if (title) return title.slice(start.length);
    }
  }

  /**
   * Minimises the window and leaves the page to itself: tests that watch a page keep it drawing. What is given evaluates
   * an expression there.
   */
  async minimise(): Promise<(expression: string) => Promise<unknown>> {
    const watching = await this.page.context().newCDPSession(this.page);
    const { targetInfo } = await watching.send('Target.getTargetInfo');
    const { windowId } = await watching.send('Browser.getWindowForTarget');
    await watching.send('Browser.setWindowBounds', { windowId, bounds: { windowState: 'minimized' } });
    await this.#browser.close(); // only the connection
    const devTools = new WebSocket(`ws://127.0.0.1:${this.#debuggingPort}/devtools/page/${targetInfo.targetId}`);
    await once(devTools, 'open');
    let lastId = 0;
    return async (expression) => {
      const id = ++lastId;
      const params = { expression, awaitPromise: true, returnByValue: true };
      devTools.send(JSON.stringify({ id, method: 'Runtime.evaluate', params }));
      for (;;) {
        const [{ data }] = (await once(devTools, 'message')) as [MessageEvent<string>];
        const answer = JSON.parse(data);
        if (answer.id === id) return answer.result.result.value;
      }
    };
  }

  /** Ends it as the desktop does, and tells its exit code. */
  async quit(): Promise<number | null> {
    if (this.process.exitCode !== null || this.process.signalCode !== null) return this.process.exitCode;
    const exited = once(this.process, 'exit');
    this.process.kill('SIGTERM');
    const [code] = await exited;
    await this.#browser.close().catch(() => {});
    return code;
  }

  async remove(): Promise<void> {
    await this.quit();
    // The browser's helpers notice a moment later that it has gone, and may write until then.
    rmSync(this.userData, { recursive: true, force: true, maxRetries: 20 });
  }
}

export const newUserData = () => mkdtempSync(join(tmpdir(), 'vandrel-program-'));
