import { useCallback, useLayoutEffect, useRef } from 'react';

/** One function for all renders that calls the one of the last: what is given it needn't render again. */
export function useLatestCallback<Arguments extends unknown[], Result>(
  callback: (...values: Arguments) => Result,
): (...values: Arguments) => Result {
  const latest = useRef(callback);
  useLayoutEffect(() => {
    latest.current = callback;
  });
  return useCallback((...values) => latest.current(...values), []);
}
