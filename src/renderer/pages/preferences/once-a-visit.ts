/** For queries of what only this page changes: read at each visit, kept for as long as it lasts. */
export const ONCE_A_VISIT = { staleTime: Number.POSITIVE_INFINITY, gcTime: 0, retry: false } as const;
