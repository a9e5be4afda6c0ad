import { type ActiveConnection, useActiveConnection } from '../connection/active-connection.ts';

/** Gates and the review itself ask the same question, so no gate leads to a page that can't review. */
export function canReview(connection: ActiveConnection): boolean {
  if (connection.kind === 'none' || !connection.ready) return false;
  return connection.kind === 'local' || connection.schema?.capabilities.review === true;
}

export function useReviewAvailable(): boolean {
  return canReview(useActiveConnection());
}
