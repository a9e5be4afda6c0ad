/** The origin of the workbench's own page, which its main process serves without a network. */
export const PAGE_ORIGIN = 'https://workbench.invalid';

const loopbackNames = ['localhost', '127.0.0.1', '[::1]'];
const loopbackOrigin = /^http:\/\/(localhost|127\.0\.0\.1|\[::1\])(:\d+)?$/;

/**
 * Any web site can send requests to a loopback port. Its own origin gives it away, and a host name of its
 * making that points here does too.
 */
export function callerRules(port: number) {
  const hosts = new Set(loopbackNames.flatMap((name) => (port === 80 ? [name, `${name}:80`] : `${name}:${port}`)));
  return {
    isAllowed: ({ host, origin }: { host?: string | undefined; origin?: string | undefined }) =>
      hosts.has(host?.toLowerCase() ?? '') &&
      (origin === undefined || origin === PAGE_ORIGIN || loopbackOrigin.test(origin)),
  };
}
