/**
 * "production", "development" or "e2e", put in by the build. Unit tests run from the sources and have none of these:
 * their mode is "unit".
 */
export const buildMode: string = process.env.VANDREL_BUILD_MODE ?? 'unit';

/** Developer tools and the page from a development server exist in this build only. */
export const isDev = buildMode === 'development';
