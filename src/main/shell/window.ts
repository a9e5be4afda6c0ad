import type { Protocol } from 'devtools-protocol';
import { SHELL_CHANNEL } from '../../shared/wire/messages.ts';
import { type BridgeHandlers, type BridgeTransport, openBridge } from './bridge-transport.ts';
import type { BrowserProcess } from './browser-process.ts';
import { type DevToolsConnection, type DevToolsSession, DisconnectedError } from './devtools-connection.ts';
import { PageFileDialogs } from './file-dialogs/file-dialogs.ts';
import { PageRequests } from './page-requests.ts';
import { type ServedResource, servePage } from './page-serving.ts';
import { type Rect, WindowPlace } from './window-place.ts';

export interface Display {
  /** The display without task bars and docks. */
  workArea: Rect;
  primary: boolean;
}

export type WindowEvent = 'boundsChanged' | 'maximizedChanged' | 'closed' | 'pageLeft';

export interface ShellWindow {
  /** What the window returns to when it is not maximised. */
  normalBounds(): Rect;
  isMaximized(): boolean;
  setBounds(bounds: Rect): Promise<void>;
  maximize(): Promise<void>;
  /** Brings the window to the front. */
  focus(): Promise<void>;
  close(): Promise<void>;
  /** Events reach the page in the order in which they were sent; one that is loading misses all but commands. */
  send(event: string, payload: unknown): void;
  /** A PNG of the page, or of the part of it that `clip` names in its own pixels. */
  capture(clip?: Rect, scale?: number): Promise<Uint8Array>;
  /** Runs a task for which the page has to draw: minimised or behind others, it would get no frames. */
  whileAwake<T>(task: () => Promise<T>): Promise<T>;
  on(event: WindowEvent, listener: () => void): () => void;
}

export interface PageOptions extends BridgeHandlers {
  origin: string;
  preload: string;
  minWidth: number;
  minHeight: number;
  serve(url: URL): Promise<ServedResource>;
  openExternal(address: string): Promise<void>;
  language(): 'en' | 'de';
  isDevelopment: boolean;
  log(message: string): void;
}

/** A page that crashes again within this time would do so for ever. */
const REPEATED_CRASH_MS = 10_000;

/** What the page needs to reach the local engine; each version of the browser knows one of the names, or asks for none. */
const ENGINE_PERMISSIONS: Protocol.Browser.PermissionType[][] = [['loopbackNetwork'], ['localNetworkAccess'], []];

/** The user may close a window at any moment, also while it is being moved. */
function unlessEnded(error: unknown): void {
  if (!(error instanceof DisconnectedError)) throw error;
}

/** The one window of a browser, from its start page on. */
export class BrowserWindow implements ShellWindow {
  readonly #connection: DevToolsConnection;
  readonly #page: DevToolsSession;
  readonly #frameId: string;
  readonly #options: PageOptions;
  readonly dialogs: PageFileDialogs;
  readonly #listeners = new Map<WindowEvent, Set<() => void>>();
  #bridge!: BridgeTransport;
  #place!: WindowPlace;
  #crashedAt = Number.NEGATIVE_INFINITY;
  #awakeTasks = 0;

  private constructor({ connection, page, pageId }: BrowserProcess, options: PageOptions) {
    this.#connection = connection;
    this.#page = page;
    this.#frameId = pageId;
    this.#options = options;
    this.dialogs = new PageFileDialogs((request) => this.#bridge.ask('file dialog', request), options.language);
  }

  /** Gives the window as soon as it can hear and be told things; `showPage` then loads the page. */
  static async of(browser: BrowserProcess, options: PageOptions): Promise<BrowserWindow> {
    const window = new BrowserWindow(browser, options);
    await window.#prepare();
    return window;
  }

  async #prepare(): Promise<void> {
    const { browser } = this.#connection;
    const page = this.#page;
    page.on('Inspector.targetCrashed', () => this.#revive());
    const place = { ...this.#options, onChange: (change: WindowEvent) => this.#emit(change) };
    [this.#place, this.#bridge] = await Promise.all([
      WindowPlace.of(browser, this.#frameId, place),
      this.#openBridge(),
      servePage(page, { ...this.#options, serve: (url) => this.#bridge.serve(url) ?? this.#options.serve(url) }),
      page.send('Page.enable'),
      page.send('DOM.enable'),
      page.send('Inspector.enable'),
      this.#limitPermissions(),
      this.#refuseOtherWindows(),
    ]);
  }

  #openBridge(): Promise<BridgeTransport> {
    const { handle, openExternal, explain, log } = this.#options;
    const filePath = (request: number, index: number) => this.#bridge.filePath(request, index);
    const own = new PageRequests({ dialogs: this.dialogs, filePath, openExternal, explain, log });
    return openBridge(this.#page, {
      ...this.#options,
      frameId: this.#frameId,
      onPageLeft: () => this.#emit('pageLeft'),
      handle: (channel, args) =>
        channel.startsWith(SHELL_CHANNEL)
          ? own.answer(channel.slice(SHELL_CHANNEL.length), args)
          : handle(channel, args),
    });
  }

  /** The page may write to the clipboard and reach the engine; everything else is refused without a question. */
  async #limitPermissions(): Promise<void> {
    const { origin } = this.#options;
    for (const engine of ENGINE_PERMISSIONS) {
      const permissions: Protocol.Browser.PermissionType[] = ['clipboardSanitizedWrite', ...engine];
      const isKnown = await this.#connection.browser.send('Browser.grantPermissions', { origin, permissions }).then(
        () => true,
        () => false,
      );
      if (isKnown) return;
    }
  }

  /** The page's half of the shell opens none; this closes what gets past it. */
  async #refuseOtherWindows(): Promise<void> {
    if (this.#options.isDevelopment) return;
    const { browser } = this.#connection;
    browser.on('Target.attachedToTarget', async ({ sessionId, targetInfo }) => {
      const { targetId } = targetInfo;
      // The page that opened it stands still until it runs.
      await this.#connection
        .session(sessionId)
        .send('Runtime.runIfWaitingForDebugger')
        .catch(() => {});
      if (targetId !== this.#frameId) await browser.send('Target.closeTarget', { targetId }).catch(() => {});
    });
    const filter = [{ type: 'page' }];
    await browser.send('Target.setAutoAttach', {
      autoAttach: true,
      waitForDebuggerOnStart: true,
      flatten: true,
      filter,
    });
  }

  async showPage(): Promise<void> {
    const page = this.#page;
    const { origin } = this.#options;
    const { promise: loaded, resolve } = Promise.withResolvers<void>();
    // A busy browser doesn't always tell that the page has followed the start page: whose load has ended has to be asked.
    const stop = page.on('Page.loadEventFired', async () => {
      const expression = 'document.readyState === "complete" && location.origin';
      const answer = await page.send('Runtime.evaluate', { expression }).catch(() => null);
      if (answer?.result.value === origin) resolve();
    });
    await page.send('Page.navigate', { url: `${origin}/` }).catch(unlessEnded);
    await loaded;
    stop();
    // Else Alt+Left leads back to the start page.
    await page.send('Page.resetNavigationHistory').catch(unlessEnded);
  }

  #revive(): void {
    const { log, origin } = this.#options;
    this.#connection.abandon(this.#page);
    const isRepeated = performance.now() - this.#crashedAt < REPEATED_CRASH_MS;
    this.#crashedAt = performance.now();
    if (isRepeated) {
      log('The page has crashed again at once, so its window closes.');
      void this.close();
      return;
    }
    log('The page has crashed and is loaded again.');
    // A reload would leave the bridge dead.
    this.#page.send('Page.navigate', { url: `${origin}/` }).catch(() => {});
  }

  /** Called when the browser has ended. */
  hasClosed(): void {
    this.#place.stop();
    this.#emit('closed');
  }

  normalBounds(): Rect {
    return this.#place.normalBounds;
  }

  isMaximized(): boolean {
    return this.#place.isMaximized;
  }

  async setBounds(bounds: Rect): Promise<void> {
    await this.#place.setBounds(bounds).catch(unlessEnded);
  }

  async maximize(): Promise<void> {
    await this.#place.maximize().catch(unlessEnded);
  }

  async focus(): Promise<void> {
    await this.#page.send('Page.bringToFront').catch(unlessEnded);
  }

  async close(): Promise<void> {
    await this.#connection.browser.send('Browser.close').catch(unlessEnded);
  }

  send(event: string, payload: unknown): void {
    this.#bridge.send(event, payload);
  }

  async capture(clip?: Rect, scale = 1): Promise<Uint8Array> {
    const { data } = await this.#page.send('Page.captureScreenshot', {
      format: 'png',
      ...(clip && { clip: { ...clip, scale } }),
    });
    return Buffer.from(data, 'base64');
  }

  async writeText(text: string): Promise<void> {
    await this.#askFocused('write text', text);
  }

  async writeImage(image: Uint8Array): Promise<void> {
    await this.#askFocused('write image', image);
  }

  /**
   * The clipboard takes nothing from a page without the focus, nor without a click a moment ago; an agent's copy has
   * neither, and may find the window behind others.
   */
  async #askFocused(name: string, payload: unknown): Promise<void> {
    await this.whileAwake(async () => {
      await this.#page.send('Runtime.evaluate', { expression: '', userGesture: true });
      await this.#bridge.ask(name, payload);
    });
  }

  async whileAwake<T>(task: () => Promise<T>): Promise<T> {
    try {
      if (this.#awakeTasks++ === 0) await this.#page.send('Emulation.setFocusEmulationEnabled', { enabled: true });
      return await task();
    } finally {
      if (--this.#awakeTasks === 0) {
        await this.#page.send('Emulation.setFocusEmulationEnabled', { enabled: false }).catch(() => {});
      }
    }
  }

  async displays(): Promise<Display[]> {
    const { screenInfos } = await this.#page.send('Emulation.getScreenInfos');
    return screenInfos.map((screen) => ({
      workArea: { x: screen.availLeft, y: screen.availTop, width: screen.availWidth, height: screen.availHeight },
      primary: screen.isPrimary,
    }));
  }

  on(event: WindowEvent, listener: () => void): () => void {
    const listeners = this.#listeners.get(event) ?? new Set();
    this.#listeners.set(event, listeners);
    listeners.add(listener);
    return () => listeners.delete(listener);
  }

  #emit(event: WindowEvent): void {
    for (const listener of this.#listeners.get(event) ?? []) listener();
  }
}
