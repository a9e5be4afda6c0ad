import { createContext, type Provider, use } from 'react';

/** A context that has no sensible default: its hook names the provider that is missing. */
export function createRequiredContext<T>(hookName: string, providerName: string): [Provider<T>, () => T] {
  const Context = createContext<T | undefined>(undefined);
  const required = (): T => {
    const value = use(Context);
    if (value === undefined) throw new Error(`${hookName} must be used inside <${providerName}>`);
    return value;
  };
  return [Context as unknown as Provider<T>, required];
}
