import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { type Browser, type BrowserContextOptions, chromium, type Page } from 'playwright-core';
import { build, type PreviewServer, preview } from 'vite';
import { findBrowser } from '../../src/main/shell/find-browser.ts';
import { CONTENT_SECURITY_POLICY } from '../../src/main/shell/page-serving.ts';

/** The built gallery in a browser, a page at a time, under the rules that the program's own page lives by. */
export class GalleryServer {
  readonly #outDir: string;
  readonly #server: PreviewServer;
  readonly #browser: Browser;
  #page: Page | undefined;

  private constructor(outDir: string, server: PreviewServer, browser: Browser) {
    this.#outDir = outDir;
    this.#server = server;
    this.#browser = browser;
  }

  static async start(): Promise<GalleryServer> {
    const outDir = mkdtempSync(join(tmpdir(), 'kit-'));
    const gallery = { root: import.meta.dirname, configFile: 'vite.config.ts', logLevel: 'error' } as const;
    const input = join(import.meta.dirname, 'gallery.html');
    await build({ ...gallery, build: { outDir, emptyOutDir: true, rolldownOptions: { input } } });
    const headers = { 'content-security-policy': CONTENT_SECURITY_POLICY };
    const server = await preview({ ...gallery, build: { outDir }, preview: { host: '127.0.0.1', port: 0, headers } });
    const browser = await chromium.launch({ executablePath: findBrowser(), args: ['--no-sandbox'] });
    return new GalleryServer(outDir, server, browser);
  }

  /** In place of the page before. */
  async newPage(options: BrowserContextOptions = {}): Promise<Page> {
    await this.#page?.close();
    this.#page = await this.#browser.newPage({ viewport: { width: 1280, height: 800 }, ...options });
    this.#page.setDefaultTimeout(5000);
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
    rmSync(this.#outDir, { recursive: true, force: true });
  }
}
