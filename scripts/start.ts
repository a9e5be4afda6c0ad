import { hasDisplay } from '../src/main/shell/browser-process.ts';
import { ensureBrowser } from './browser.ts';
import { build, root } from './build.ts';

process.chdir(root);
ensureBrowser();
await build('production');
if (!hasDisplay()) console.log('There is no display: Vandrel Amblet runs without a visible window. Ctrl+C ends it.');
await import('../dist/production/main.js' as string);
