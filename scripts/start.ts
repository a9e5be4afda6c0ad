import { ensureBrowser } from './browser.ts';
import { build, root } from './build.ts';

process.chdir(root);
ensureBrowser();
// `npm start e2e` opens the debugging port that tests and benchmarks need.
const mode = process.argv[2] === 'e2e' ? 'e2e' : 'production';
await build(mode);
await import(`../dist/${mode}/main.js`);
