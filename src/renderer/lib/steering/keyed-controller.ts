/**
 * Where those who steer a view and the view meet, by key: a request reaches the views that are shown now, or waits for
 * the next one; and each view reports what it shows.
 */
export interface KeyedController<Payload, Report = Payload> {
  /** `forNext`: it is for a view that is about to be opened, whatever is shown under its key now. */
  request(key: string, payload: Payload, options?: { forNext?: boolean }): void;
  /** For the first render of a view, which React may drop and begin anew: the request goes on waiting. */
  getPending(key: string): { value: Payload } | undefined;
  /** For the effect of a view that is there. Wrapped, since a payload may be null. */
  consumePending(key: string): { value: Payload } | undefined;
  subscribe(key: string, listener: (payload: Payload) => void): () => void;
  setActive(key: string, report: Report): void;
  /** With a report, only when it is still the one that stands: a newer view of the key may have reported since. */
  clearActive(key: string, report?: Report): void;
  getActive(key: string): Report | null;
}

export function makeKeyedController<Payload, Report = Payload>({
  keepsDelivered = false,
  merge = (_waiting, next) => next,
}: {
  /** A request that shown views have taken also waits for the next view of its key. */
  keepsDelivered?: boolean;
  /** What two requests that wait for the same view come to. */
  merge?: (waiting: Payload, next: Payload) => Payload;
} = {}): KeyedController<Payload, Report> {
  const pending = new Map<string, { value: Payload }>();
  const listeners = new Map<string, Set<(payload: Payload) => void>>();
  const active = new Map<string, Report>();

  return {
    request(key, payload, { forNext = false } = {}) {
      const shown = forNext ? undefined : listeners.get(key);
      const waiting = pending.get(key);
      if (!shown || keepsDelivered) pending.set(key, { value: waiting ? merge(waiting.value, payload) : payload });
      for (const listener of [...(shown ?? [])]) listener(payload);
    },
    getPending: (key) => pending.get(key),
    consumePending(key) {
      const request = pending.get(key);
      // React may mount a view twice in one go: both take the request, a later view finds none.
      if (request) setTimeout(() => pending.get(key) === request && pending.delete(key));
      return request;
    },
    subscribe(key, listener) {
      const shown = listeners.get(key) ?? new Set();
      listeners.set(key, shown.add(listener));
      return () => {
        shown.delete(listener);
        if (shown.size === 0 && listeners.get(key) === shown) listeners.delete(key);
      };
    },
    setActive: (key, report) => void active.set(key, report),
    clearActive(key, report) {
      if (report === undefined || active.get(key) === report) active.delete(key);
    },
    getActive: (key) => active.get(key) ?? null,
  };
}
