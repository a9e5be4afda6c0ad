import { useEffect, useMemo, useRef, useState } from 'react';
import type { ReviewEngine } from '../../../../review/engine.ts';
import { PREVIEW_ROWS, PreviewScan, type PreviewState } from './preview-scan.ts';
import { type AutoResolveFilters, matchesFilters, type ScannedCase } from './run/scan.ts';

const DEBOUNCE_MS = 300;
const START: PreviewState = { cases: [], filters: null, isReading: true, isComplete: false, error: null };

export interface AutoResolvePreview {
  rows: readonly ScannedCase[];
  /** So many were looked through, or null for the whole queue. */
  readCases: number | null;
  isReading: boolean;
  error: string | null;
}

/** The first cases that a run with these filters would handle. Keep `filters` from one render to the next. */
export function useAutoResolvePreview(engine: ReviewEngine, filters: AutoResolveFilters): AutoResolvePreview {
  const [{ cases, error, isComplete, ...state }, setState] = useState(START);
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

  const rows = useMemo(
    () => cases.filter(({ facts }) => matchesFilters(facts, filters)).slice(0, PREVIEW_ROWS),
    [cases, filters],
  );
  const readCases = isComplete ? null : cases.length;
  return { rows, readCases, isReading: state.isReading || state.filters !== filters, error };
}
