import { KeyedStore, useStored } from './keyed-store.ts';

// What a page had still to tell when it was left: that something which it sent has failed.

export interface LateFailure {
  /** The title of the page. */
  page: string;
  detail: string;
}

const failures = new KeyedStore<readonly LateFailure[]>([]);
const UNTOLD = 'untold';
let session = Symbol();

/** To be asked for when something is sent: whoever signs in after that is told nothing of it. */
export function lateFailureTeller(): (failure: LateFailure) => void {
  const sentIn = session;
  return (failure) => {
    if (session === sentIn) failures.set(UNTOLD, [...failures.get(UNTOLD), failure]);
  };
}

export function forgetLateFailures(): void {
  session = Symbol();
  failures.set(UNTOLD, []);
}

/** The first that the user doesn't know of yet, and the way to the next one. */
export function useLateFailure(): [failure: LateFailure | undefined, forget: () => void] {
  const [first, ...others] = useStored(failures, UNTOLD);
  return [first, () => failures.set(UNTOLD, others)];
}
