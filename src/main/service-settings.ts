// Addresses and keys of outside services, as the environment names them. Empty means off: nothing is sent anywhere.

export const ANALYTICS_URL = process.env.VANDREL_ANALYTICS_URL ?? '';
export const ANALYTICS_APP_KEY = process.env.VANDREL_ANALYTICS_APP_KEY ?? '';
