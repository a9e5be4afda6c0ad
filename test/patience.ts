/** Only to end what hangs: a busy machine may need minutes for what takes seconds on others. */
export const PATIENCE_MS = 180_000;
