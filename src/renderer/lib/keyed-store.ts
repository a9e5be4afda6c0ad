import { useCallback, useSyncExternalStore } from 'react';

/** State by key that outlives the views which show it, such as that of a job that goes on without them. */
export class KeyedStore<State> {
  readonly #initial: State;
  readonly #states = new Map<string, State>();
  readonly #listeners = new Set<() => void>();

  constructor(initial: State) {
    this.#initial = initial;
  }

  get(key: string): State {
    return this.#states.get(key) ?? this.#initial;
  }

  set(key: string, state: State): void {
    this.#states.set(key, state);
    for (const listener of [...this.#listeners]) listener();
  }

  keys(): string[] {
    return [...this.#states.keys()];
  }

  forget(key: string): void {
    this.#states.delete(key);
  }

  subscribe(listener: () => void): () => void {
    this.#listeners.add(listener);
    return () => void this.#listeners.delete(listener);
  }
}

export function useStored<State>(store: KeyedStore<State>, key: string): State {
  return useSyncExternalStore(
    useCallback((onChange) => store.subscribe(onChange), [store]),
    () => store.get(key),
  );
}
