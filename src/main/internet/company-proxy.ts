import { setGlobalProxyFromEnv } from 'node:http';
import { log } from '../logger.ts';

/** The local engine among them: no proxy elsewhere can reach it. `fetch` and the module `http` write the last one apart. */
const THIS_COMPUTER = 'localhost,127.0.0.1,[::1],::1';

const setting = (env: NodeJS.ProcessEnv, name: string) => env[name] || env[name.toUpperCase()] || '';

/** Other programs take "proxy.example:8080", too. */
const withScheme = (proxy: string) => (proxy === '' || proxy.includes('://') ? proxy : `http://${proxy}`);

/** Sends each request of this thread through the proxy that the environment names, but for those to this computer. */
export function heedCompanyProxy(env: NodeJS.ProcessEnv): void {
  const noProxy = setting(env, 'no_proxy').trim();
  // All on its own it stands for every host, and in a list for none.
  if (noProxy === '*') return;
  try {
    setGlobalProxyFromEnv({
      http_proxy: withScheme(setting(env, 'http_proxy')),
      https_proxy: withScheme(setting(env, 'https_proxy')),
      no_proxy: `${noProxy},${THIS_COMPUTER}`,
    });
  } catch {
    // The error quotes the address, which may hold a password.
    log.warn('[internet] the proxy in http_proxy or https_proxy is no address: requests go out without it');
  }
}
