/*
 * A timer polls the window's bounds over the DevTools session. When they differ from those last
 * seen, the code waits until they settle, updates the normal bounds and the maximised state, and
 * tells the owner through `onChange`. `setBounds` and `maximize` run the same check after their
 * own change, so the fields have caught up when they resolve. Polling starts with construction and
 * goes on until `stop`.
 */
import { setTimeout as sleep } from 'node:timers/promises';
import { isDeepStrictEqual } from 'node:util';
import type { Protocol } from 'devtools-protocol';
import type { DevToolsSession } from './devtools-connection.ts';

/** No event tells that a window was moved. */
const CHECK_MS = 250;
const REST_MS = 100;

export interface Rect {
  x: number;
  y: number;
  width: number;
  height: number;
}

export interface PlaceOptions {
  minWidth: number;
  minHeight: number;
  onChange(change: 'boundsChanged' | 'maximizedChanged'): void;
}

/** Where a window stands on the desktop, kept up to date while the user moves it about. */
export class WindowPlace {
  readonly #browser: DevToolsSession;
  readonly #windowId: number;
  readonly #options: PlaceOptions;
  readonly #timer: NodeJS.Timeout;
  #seen: Protocol.Browser.Bounds;
  #checking: Promise<void> | undefined;
  /** What the window returns to when it is not maximised. */
  normalBounds: Rect;
  isMaximized = false;

  private constructor(
    browser: DevToolsSession,
    { windowId, bounds }: Protocol.Browser.GetWindowForTargetResponse,
    options: PlaceOptions,
  ) {
    this.#browser = browser;
    this.#windowId = windowId;
    this.#options = options;
    this.#seen = bounds;
    this.normalBounds = rectOf(bounds);
    // A failed check is dropped here, as the next tick looks again; without the catch it would be
    // an unhandled rejection.
    this.#timer = setInterval(() => this.#check().catch(() => {}), CHECK_MS);
  }

  static async of(browser: DevToolsSession, pageId: string, options: PlaceOptions): Promise<WindowPlace> {
    return new WindowPlace(browser, await browser.send('Browser.getWindowForTarget', { targetId: pageId }), options);
  }

  async setBounds({ x, y, width, height }: Rect): Promise<void> {
    // The browser refuses to move or resize a maximised window, so it has to be restored first.
    if (this.isMaximized) await this.#set({ windowState: 'normal' });
    await this.#set({ left: x, top: y, width, height });
  }

  async maximize(): Promise<void> {
    await this.#set({ windowState: 'maximized' });
  }

  stop(): void {
    clearInterval(this.#timer);
  }

  async #set(bounds: Protocol.Browser.Bounds): Promise<void> {
    await this.#browser.send('Browser.setWindowBounds', { windowId: this.#windowId, bounds });
    // The desktop takes its time, and some never maximise a window.
    const { windowState = 'normal' } = bounds;
    // Ten reads with 100 ms after each miss: after about a second this goes on without an error,
    // and the check below records whatever state the window really has.
    for (let i = 0; i < 10 && (await this.#read()).windowState !== windowState; i++) await sleep(REST_MS);
    // A check under way may have looked before.
    await this.#checking;
    await this.#check();
  }

  async #read(): Promise<Protocol.Browser.Bounds> {
    return (await this.#browser.send('Browser.getWindowBounds', { windowId: this.#windowId })).bounds;
  }

  #check(): Promise<void> {
    // Ticks that fall into a running look share it, so one change isn't reported twice. `finally`
    // clears the field after a failure too, else no later check would ever look again.
    this.#checking ??= this.#look().finally(() => {
      this.#checking = undefined;
    });
    return this.#checking;
  }

  async #look(): Promise<void> {
    let now = await this.#read();
    if (isDeepStrictEqual(now, this.#seen)) return;
    // While the desktop maximises or restores a window, state and size don't belong together for a moment.
    for (let before: Protocol.Browser.Bounds | undefined; !isDeepStrictEqual(now, before); ) {
      // `before` starts undefined, so at least one more read follows. Reads of A, B, B end the
      // loop after two pauses.
      before = now;
      await sleep(REST_MS);
      now = await this.#read();
    }
    this.#seen = now;
    // The bounds of a maximised or minimised window must not replace the ones it returns to. On a
    // restore `boundsChanged` comes first, while `isMaximized` is still true.
    if (now.windowState === 'normal') await this.#rememberNormal(rectOf(now));
    // Minimising keeps the earlier answer, so a maximised window that is minimised and brought
    // back causes no `maximizedChanged`.
    const isMaximized = now.windowState === 'minimized' ? this.isMaximized : now.windowState === 'maximized';
    if (isMaximized === this.isMaximized) return;
    this.isMaximized = isMaximized;
    this.#options.onChange('maximizedChanged');
  }

  async #rememberNormal(bounds: Rect): Promise<void> {
    const { minWidth, minHeight } = this.#options;
    const width = Math.max(bounds.width, minWidth);
    const height = Math.max(bounds.height, minHeight);
    if (width !== bounds.width || height !== bounds.height) {
      // The browser knows no minimum size.
      await this.#browser.send('Browser.setWindowBounds', { windowId: this.#windowId, bounds: { width, height } });
    }
    // With a minimum width of 400, a window of 300 is widened and reported as 400. The next check
    // sees 400 instead of the 300 last seen, but stops here without a second event.
    if (isDeepStrictEqual(this.normalBounds, { ...bounds, width, height })) return;
    this.normalBounds = { ...bounds, width, height };
    this.#options.onChange('boundsChanged');
  }
}

/**
 * The protocol may leave out any of these fields; a missing one counts as 0.
 */
function rectOf({ left = 0, top = 0, width = 0, height = 0 }: Protocol.Browser.Bounds): Rect {
  return { x: left, y: top, width, height };
}
