/** The live records that one installation may hold over all its local profiles; external instances don't count. */
export const CAPACITY_LIMIT = 100_000;
