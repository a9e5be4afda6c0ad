import { type Browser, type BrowserContextOptions, chromium, type Page } from 'playwright-core';
import { type PreviewServer, preview } from 'vite';
import { findBrowser } from '../../src/main/shell/find-browser.ts';
import { CONTENT_SECURITY_POLICY } from '../../src/main/shell/page-serving.ts';

/** The built gallery in a browser, a page at a time, under the rules that the program's own page lives by. */
export class GalleryServer {
  readonly #server: PreviewServer;
  readonly #browser: Browser;
  #page: Page | undefined;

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

  /** In place of the page before. */
  async newPage(options: BrowserContextOptions = {}): Promise<Page> {
    await this.#page?.close();
    this.#page = await this.#browser.newPage({ viewport: { width: 1280, height: 800 }, ...options });
    return this.#page;
  }

  /** `look` is "dark" or "de". */
  async open(path: string, look = ''): Promise<void> {
    await this.#page!.goto(`${this.#server.resolvedUrls!.local[0]}gallery.html?${look}#${path}`);
    await this.#page!.locator('output').waitFor({ state: 'attached' });
  }

  async stop(): Promise<void> {
    await this.#browser.close();
    await this.#server.close();
  }
}
