// How long the page trusts what it has read. Without any of these it is read again after half a minute.

/** Read whenever a view opens; what is known is shown meanwhile. What fails is told at once. */
export const EACH_VISIT = { staleTime: 0, retry: false, refetchOnWindowFocus: false } as const;

/** For what only the page itself changes: read when it is first shown, and forgotten with the last view. */
export const ONCE_A_VISIT = { staleTime: Number.POSITIVE_INFINITY, gcTime: 0, retry: false } as const;
