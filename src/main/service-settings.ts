// Outside services, as the build or its environment names them. Empty means that the service is off, and nothing is sent.

export const ANALYTICS_URL = process.env.VANDREL_ANALYTICS_URL ?? '';
export const ANALYTICS_APP_KEY = process.env.VANDREL_ANALYTICS_APP_KEY ?? '';
