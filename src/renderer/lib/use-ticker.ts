import { useEffect, useState } from 'react';

/** The current time in milliseconds, read again at every interval while the view is there. */
export function useTicker(intervalMs: number): number {
  const [now, setNow] = useState(Date.now);
  useEffect(() => {
    const timer = setInterval(() => setNow(Date.now()), intervalMs);
    return () => clearInterval(timer);
  }, [intervalMs]);
  return now;
}
