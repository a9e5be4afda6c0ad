/*
 * Builds the program for development, serves its page through Vite and then loads the built main
 * module into this same process. Settings travel through `process.env`, so they have to be there
 * before that last import.
 */
import { createServer } from 'vite';
import { accountServiceEnv, startAccountService } from '../test/account-service/account-service.ts';
import { startCloudInstance } from '../test/deployments/cloud-instance.ts';
import { ensureBrowser } from './browser.ts';
import { build, root } from './build.ts';

const ACCOUNT_SERVICE_PORT = 4180;

process.chdir(root);
ensureBrowser();
/**
 * One of the two addresses in the environment is enough to keep the local account service from
 * starting.
 */
const bringsAccount = !process.env.VANDREL_SIGN_IN_URL && !process.env.VANDREL_ACCOUNT_API_URL;
if (bringsAccount) Object.assign(process.env, accountServiceEnv(ACCOUNT_SERVICE_PORT));
await build('development');
if (bringsAccount) {
  // A second start finds the service of the first, and ends as soon as that one's window is in front.
  await startAccountService({ port: ACCOUNT_SERVICE_PORT, file: '.cache/account-service.json' })
    .then((service) => startCloudInstance(service, { dataDir: '.cache/cloud-instance' }))
    .catch((error) => console.log(`No account service was started: ${error.message}`));
}
const server = await createServer({
  root: 'src/renderer',
  configFile: 'vite.config.ts',
  server: { host: '127.0.0.1' },
});
// Vite knows its resolved addresses only once it listens, so the next line can't move up.
await server.listen();
process.env.VANDREL_DEV_SERVER = server.resolvedUrls?.local[0];
await import('../dist/development/main.js' as string);
