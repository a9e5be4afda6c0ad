/** What a matcher finds between a new record or a search, and a record in the store. */
export type Finding = typeof DIFFERENT | typeof NOTHING_TO_COMPARE | typeof SHARED;
export const DIFFERENT = -1;
/** Holds, but says nothing for the two being one. */
export const NOTHING_TO_COMPARE = 0;
export const SHARED = 1;
