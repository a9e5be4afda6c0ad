import { useEffect, useState } from 'react';

/**
 * A stored preference and the setter of what the page shows. `start` is what was known before the first paint; what
 * came too late for it is read again. `read` is made once, outside the component.
 */
export function useStartPreference<T>(start: T | undefined, read: () => Promise<T>, initial: T) {
  const [value, setValue] = useState(start ?? initial);
  useEffect(() => {
    if (start !== undefined) return;
    let isMounted = true;
    read().then(
      (stored) => isMounted && setValue(stored),
      () => {},
    );
    return () => {
      isMounted = false;
    };
  }, [start, read]);
  return [value, setValue] as const;
}
