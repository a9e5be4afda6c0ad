/**
 * For people, agents and the log: a password may stand before the host, and a key behind the path. Only requests, and the
 * form in which it is changed, need the whole address.
 */
export function shownAddress(address: string): string {
  const url = URL.parse(address);
  const hasMore = url && (url.username || url.password || url.search || url.hash);
  return hasMore ? url.origin + url.pathname : address;
}
