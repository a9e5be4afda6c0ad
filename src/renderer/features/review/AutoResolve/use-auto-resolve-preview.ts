/*
 * Gives a preview its rows: one effect owns a scan for the engine, another sends it the filters
 * once they have rested for `DEBOUNCE_MS`, and what the scan reports is filtered and cut for
 * display.
 */
import { useEffect, useMemo, useRef, useState } from 'react';
import type { ReviewEngine } from '../../../review/engine.ts';
import { PREVIEW_ROWS, PreviewScan, type PreviewState } from './preview-scan.ts';
import { type AutoResolveFilters, matchesFilters, type ScannedCase } from './run/scan.ts';

const DEBOUNCE_MS = 300;
const START: PreviewState = { cases: [], filters: null, isReading: true, error: null };

/** The first cases that a run with these filters would handle. Keep `filters` from one render to the next. */
export function useAutoResolvePreview(
  engine: ReviewEngine,
  filters: AutoResolveFilters,
): { rows: ScannedCase[]; isReading: boolean; error: string | null } {
  const [{ cases, error, ...state }, setState] = useState(START);
  const scan = useRef<PreviewScan>(undefined);

  useEffect(() => {
    scan.current = new PreviewScan(engine, setState);
    return () => {
      scan.current?.stop();
      setState(START);
    };
  }, [engine]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: another engine has another scan
  useEffect(() => {
    const timer = setTimeout(() => void scan.current?.readFor(filters), DEBOUNCE_MS);
    return () => clearTimeout(timer);
  }, [engine, filters]);

  // Filters the known cases anew at once, so no row stays that new filters exclude while the scan
  // is still behind.
  const rows = useMemo(
    () => cases.filter(({ facts }) => matchesFilters(facts, filters)).slice(0, PREVIEW_ROWS),
    [cases, filters],
  );
  // Compared by identity: new filters count as being read from their first render, through the
  // delay, until a state with this very object arrives.
  return { rows, isReading: state.isReading || state.filters !== filters, error };
}
