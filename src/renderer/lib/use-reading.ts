import { useCallback, useEffect, useRef, useState } from 'react';

interface Reading<T> {
  /** The last answer: it stays while it is read again, and when that fails. */
  value?: T;
  /** Why the last attempt failed. */
  error?: unknown;
  isReading: boolean;
}

/**
 * What a view reads when it opens, when `read` is another function, and on `readAgain`. Only the newest answer counts.
 * With `failure`, those words and the error go to the console.
 */
export function useReading<T>(read: () => Promise<T>, failure?: string): Reading<T> & { readAgain: () => void } {
  const [reading, setReading] = useState<Reading<T>>({ isReading: true });
  const rounds = useRef(0);
  const readAgain = useCallback(() => {
    const round = ++rounds.current;
    const answer = (next: Reading<T>) => {
      if (round === rounds.current) setReading((before) => ({ ...before, ...next }));
    };
    setReading((before) => ({ ...before, isReading: true }));
    read().then(
      (value) => answer({ value, error: undefined, isReading: false }),
      (error) => {
        if (failure) console.error(failure, error);
        answer({ error, isReading: false });
      },
    );
  }, [read, failure]);
  useEffect(() => {
    readAgain();
    return () => void rounds.current++;
  }, [readAgain]);
  return { ...reading, readAgain };
}
