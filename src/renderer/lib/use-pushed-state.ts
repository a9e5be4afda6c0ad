import { useEffect, useState } from 'react';

interface PushedState<T> {
  /** Asked once; its answer counts only until the first push. */
  read(): Promise<T>;
  follow(onChange: (state: T) => void): () => void;
  /** What is read, for the console. */
  name: string;
}

/** A state of the main process: `source` is made once, outside the component. */
export function usePushedState<T>(source: PushedState<T>, initial: T): T {
  const [state, setState] = useState(initial);
  useEffect(() => {
    let isFirstWanted = true;
    const stopFollowing = source.follow((pushed) => {
      isFirstWanted = false;
      setState(pushed);
    });
    source.read().then(
      (first) => isFirstWanted && setState(first),
      (error) => console.error(`Failed to read the ${source.name}:`, error),
    );
    return () => {
      isFirstWanted = false;
      stopFollowing();
    };
  }, [source]);
  return state;
}
