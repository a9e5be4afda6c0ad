/** Where a view began to look: a run that it finds half done counts from there. */
export interface RateStart {
  atMs: number;
  processed: number;
}

/** In the first half second there is nothing to go by. */
const SETTLING_SECONDS = 0.5;
/** By the first record alone, a minute's work would take days. */
const TELLING_SHARE = 0.01;

/** Records or rows a second on average, and the seconds that the rest will take; null as long as nobody can tell. */
export function progressRate(
  start: RateStart,
  { nowMs, processed, total }: { nowMs: number; processed: number; total: number },
): { perSecond: number; secondsLeft: number | null } | null {
  const seconds = (nowMs - start.atMs) / 1000;
  const since = processed - start.processed;
  if (seconds <= SETTLING_SECONDS || since <= 0) return null;
  const perSecond = since / seconds;
  const canTell = since >= TELLING_SHARE * total;
  return { perSecond, secondsLeft: canTell ? Math.max(0, total - processed) / perSecond : null };
}
