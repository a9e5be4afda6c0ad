import { DEFAULT_WEB_APP } from '../shared/web-app.ts';
import { appVersion } from './program-files.ts';

// Addresses and keys of outside services, put in by the build from its environment. Empty means off: nothing is sent
// anywhere.

export const ANALYTICS_URL = process.env.VANDREL_ANALYTICS_URL ?? '';
export const ANALYTICS_APP_KEY = process.env.VANDREL_ANALYTICS_APP_KEY ?? '';

/** Where the newest release is described, over https. Beside it, under the same name with ".sig", lies its signature. */
export const UPDATE_FEED_URL = process.env.VANDREL_UPDATE_FEED_URL ?? '';
/** The public half of the key that signs releases: Ed25519 in SPKI form, Base64. */
export const UPDATE_PUBLIC_KEY = process.env.VANDREL_UPDATE_PUBLIC_KEY ?? '';

/** Where the icon of an e-mail domain and the picture of a person are found, and the map's tiles; each ends in a slash. */
export const FAVICON_SERVICE_URL = process.env.VANDREL_FAVICON_SERVICE_URL ?? '';
export const GRAVATAR_SERVICE_URL = process.env.VANDREL_GRAVATAR_SERVICE_URL ?? '';
export const TILE_SERVICE_URL = process.env.VANDREL_TILE_SERVICE_URL ?? '';

/** The AI service that judges review cases and reads typed searches, up to its version: https://host/v1. */
export const AI_SERVICE_URL = process.env.VANDREL_AI_SERVICE_URL ?? '';

/** Where people sign in to the cloud account: the address of its pages, and which pool of users and client they are for. */
export const SIGN_IN_URL = process.env.VANDREL_SIGN_IN_URL ?? '';
export const SIGN_IN_REGION = process.env.VANDREL_SIGN_IN_REGION || 'eu-west-1';
export const SIGN_IN_POOL = process.env.VANDREL_SIGN_IN_POOL ?? '';
export const SIGN_IN_CLIENT_ID = process.env.VANDREL_SIGN_IN_CLIENT_ID ?? '';
/** Where the browser may bring the answer, as the client is registered: on this computer, with commas between them. */
export const SIGN_IN_REDIRECTS =
  process.env.VANDREL_SIGN_IN_REDIRECTS ||
  [53682, 53683, 53684, 53685].map((port) => `http://localhost:${port}/callback`).join();
/** The API of the cloud account: https://host/graphql. */
export const ACCOUNT_API_URL = process.env.VANDREL_ACCOUNT_API_URL ?? '';

/** For agents what the page's texts tell its users. */
export const WEB_APP = process.env.VANDREL_PAGE_WEB_APP || DEFAULT_WEB_APP;

/** Public services ask who is calling and where to complain. */
export const USER_AGENT = `VandrelAmblet/${appVersion} (+https://vandrel.example)`;
