import { createServer } from 'vite';
import { ensureBrowser } from './browser.ts';
import { build, root } from './build.ts';

process.chdir(root);
ensureBrowser();
await build('development');
const server = await createServer({
  root: 'src/renderer',
  configFile: 'vite.config.ts',
  server: { host: '127.0.0.1' },
});
await server.listen();
process.env.VANDREL_DEV_SERVER = server.resolvedUrls?.local[0];
await import('../dist/development/main.js' as string);
