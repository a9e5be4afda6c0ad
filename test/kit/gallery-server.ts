import { type Browser, type BrowserContextOptions, chromium, type Page } from 'playwright-core';
import { type PreviewServer, preview } from 'vite';
import { findBrowser } from '../../src/main/shell/find-browser.ts';
import { CONTENT_SECURITY_POLICY } from '../../src/main/shell/page-serving.ts';
import { PATIENCE_MS } from '../patience.ts';

const VIEWPORT = { width: 1280, height: 800 };

/** The built gallery in a browser, a page at a time, under the rules that the program's own page lives by. */
export class GalleryServer {
  readonly #server: PreviewServer;
  readonly #browser: Browser;
  #page: Page | undefined;
  /** Whether the next test may go on in the same page. */
  #isPlain = false;

  private constructor(server: PreviewServer, browser: Browser) {
    this.#server = server;
    this.#browser = browser;
  }

  static async start(): Promise<GalleryServer> {
    const server = await preview({
      root: import.meta.dirname,
      configFile: false,
      logLevel: 'error',
      build: { outDir: '../../dist/gallery' },
      preview: { host: '127.0.0.1', port: 0, headers: { 'content-security-policy': CONTENT_SECURITY_POLICY } },
    });
    const browser = await chromium.launch({ executablePath: findBrowser(), args: ['--no-sandbox'] });
    return new GalleryServer(server, browser);
  }

  /** In place of the page before: the same one where nothing keeps it from being like new, which is much faster. */
  async newPage(options?: BrowserContextOptions): Promise<Page> {
    if (this.#page && this.#isPlain && !options) {
      await this.#page.evaluate(() => {
        localStorage.clear();
        sessionStorage.clear();
      });
      this.#page.removeAllListeners('console');
      await this.#page.goto('about:blank');
      await this.#page.mouse.move(0, 0);
      await this.#page.setViewportSize(VIEWPORT);
    } else {
      await this.#page?.context().close();
      this.#page = await this.#browser.newPage({ viewport: VIEWPORT, ...options });
      this.#page.setDefaultTimeout(PATIENCE_MS);
      this.#isPlain = !options;
    }
    return this.#page;
  }

  /** For the rest of the test, time passes only in `page.clock`. */
  async stopClock(): Promise<void> {
    this.#isPlain = false;
    await this.#page!.clock.install({ time: 0 });
    await this.#page!.clock.pauseAt(3_600_000);
  }

  /** `look` is "dark" or "de". */
  async open(path: string, look = ''): Promise<void> {
    await this.#page!.goto(`${this.#server.resolvedUrls!.local[0]}gallery.html?${look}#${path}`);
    await this.#page!.locator('output').waitFor({ state: 'attached' });
  }

  /** Resolves once something has had the title, also when it is gone again before the test looks. Ask for it first. */
  titled(title: string): Promise<void> {
    return this.#page!.evaluate((title) => {
      const { promise, resolve } = Promise.withResolvers<void>();
      new MutationObserver((_, observer) => {
        if (!document.querySelector(`[title="${title}"]`)) return;
        observer.disconnect();
        resolve();
      }).observe(document.body, { subtree: true, childList: true, attributeFilter: ['title'] });
      return promise;
    }, title);
  }

  async stop(): Promise<void> {
    await this.#browser.close();
    await this.#server.close();
  }
}
