// Addresses and keys of outside services, as the environment names them. Empty means off: nothing is sent anywhere.

export const ANALYTICS_URL = process.env.VANDREL_ANALYTICS_URL ?? '';
export const ANALYTICS_APP_KEY = process.env.VANDREL_ANALYTICS_APP_KEY ?? '';

/** Where the newest release is described, over https. Beside it, under the same name with ".sig", lies its signature. */
export const UPDATE_FEED_URL = process.env.VANDREL_UPDATE_FEED_URL ?? '';
/** The public half of the key that signs releases: Ed25519 in SPKI form, Base64. */
export const UPDATE_PUBLIC_KEY = process.env.VANDREL_UPDATE_PUBLIC_KEY ?? '';
