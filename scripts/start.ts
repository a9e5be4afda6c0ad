import { ensureBrowser } from './browser.ts';
import { build, root } from './build.ts';

process.chdir(root);
ensureBrowser();
await build('production');
await import('../dist/production/main.js' as string);
