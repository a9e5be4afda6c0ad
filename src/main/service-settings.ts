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

/** Public services ask who is calling and where to complain. */
export const USER_AGENT = `VandrelAmblet/${appVersion} (+https://vandrel.example)`;
