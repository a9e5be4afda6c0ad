import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { systemLanguage } from '../system-language.ts';
import { hasDisplay, startBrowser } from './browser-process.ts';
import { findBrowser } from './find-browser.ts';

function escaped(text: string): string {
  return text.replace(/[&<>"]/g, (character) => `&#${character.charCodeAt(0)};`);
}

/** It may have to tell that settings or page can't be read, so it needs neither: the system's colours and font do. */
function page(title: string, text: string): string {
  const isGerman = systemLanguage().startsWith('de');
  return `<!doctype html><html lang="${isGerman ? 'de' : 'en'}"><meta charset="utf-8"><title>${escaped(title)}</title>
<style>
  :root { color-scheme: light dark; font: 14px/20px "IBM Plex Sans", system-ui, sans-serif; }
  body { display: flex; flex-direction: column; box-sizing: border-box; height: 100vh; margin: 0; padding: 20px 22px; }
  h1 { margin: 0 0 8px; font-size: 18px; line-height: 24px; font-weight: 600; }
  p { flex: 1; margin: 0 0 14px; overflow: auto; white-space: pre-wrap; overflow-wrap: anywhere; }
  button { align-self: end; padding: 10px 16px; border: 1px solid GrayText; border-radius: 8px; font: inherit; font-weight: 600; }
</style>
<h1>${escaped(title)}</h1><p>${escaped(text)}</p>
<button autofocus onclick="window.close()">${isGerman ? 'Schließen' : 'Close'}</button>
<script>addEventListener('keydown', (event) => { if (event.key === 'Escape') close(); })</script></html>`;
}

/**
 * Shows an error in a small window of its own and resolves when it has been closed; without a display, or a browser to
 * show it, the text goes to standard error.
 */
export async function errorBox(title: string, text: string): Promise<void> {
  const path = findBrowser();
  if (!path || !hasDisplay()) {
    console.error(`${title}\n${text}`);
    return;
  }
  const folder = mkdtempSync(join(tmpdir(), 'vandrel-error-'));
  try {
    const { ended } = await startBrowser({
      path,
      folder,
      startPage: `data:text/html;charset=utf-8,${encodeURIComponent(page(title, text))}`,
      windowName: title,
      width: 480,
      height: 330,
      softwareGl: false,
      headless: false,
      debuggingPort: false,
    });
    await ended;
  } catch {
    console.error(`${title}\n${text}`);
  } finally {
    rmSync(folder, { recursive: true, force: true, maxRetries: 10 });
  }
}
