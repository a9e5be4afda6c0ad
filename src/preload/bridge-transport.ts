import type { Transport } from './transport.ts';

declare global {
  interface Window {
    /** Put there by the main process before any script runs. */
    vandrelSend?: (message: string) => void;
    vandrelPort?: { receive(message: string): void };
  }
}

interface Call {
  resolve(value: unknown): void;
  reject(error: Error): void;
}

/** Connects the page with the main process; call it once, before the page's own code runs. */
export function openTransport(): Transport {
  const post = window.vandrelSend;
  delete window.vandrelSend;
  if (!post) throw new Error('This page was not opened by the workbench.');

  const calls = new Map<number, Call>();
  const listeners = new Map<string, Set<{ listener: (payload: unknown) => void }>>();
  let lastId = 0;

  const receive = (message: string) => {
    const [kind, target, value] = JSON.parse(message);
    if (kind === 'event') {
      for (const { listener } of listeners.get(target) ?? []) listener(value);
      return;
    }
    const call = calls.get(target);
    calls.delete(target);
    if (kind === 'answer') call?.resolve(value);
    else call?.reject(new Error(value));
  };
  Object.defineProperty(window, 'vandrelPort', { value: Object.freeze({ receive }) });

  return {
    call(channel, args) {
      return new Promise((resolve, reject) => {
        const id = ++lastId;
        calls.set(id, { resolve, reject });
        post(JSON.stringify({ id, channel, args }));
      });
    },
    send(channel, payload) {
      post(JSON.stringify({ channel, args: [payload] }));
    },
    on(event, listener) {
      const subscription = { listener };
      const subscriptions = listeners.get(event) ?? new Set();
      listeners.set(event, subscriptions);
      subscriptions.add(subscription);
      return () => void subscriptions.delete(subscription);
    },
    pathForFile: () => '',
  };
}
