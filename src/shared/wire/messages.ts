export interface CallMessage {
  call: number;
  channel: string;
  args: unknown[];
}

/** Nobody answers it. */
export interface OneWayMessage {
  channel: string;
  payload: unknown;
}

export type PageMessage = CallMessage | OneWayMessage;

/** Begins each text that the page posts. */
export const PageText = {
  /** A short value, or nothing after slices: the message is complete. */
  complete: '.',
  slice: '+',
  /** The slices so far are worth nothing: the value has turned out to be one that can't cross. */
  dropped: '-',
} as const;

/** The main process's messages for the page: the kind, what it is meant for (a call's number or an event), its value. */
export type MainMessageKind = 'answer' | 'failure' | 'event';

/** What the main process finds in the page. */
export interface PagePort {
  /** `text` is the short value itself. */
  receive(kind: MainMessageKind, target: number | string, text: string): void;
  /** The value is long: the page fetches it, slice by slice, from its own origin. */
  collect(kind: MainMessageKind, target: number | string, valueId: number): void;
}

/** Under it lie the slices of long values: `/.value/<value id>/<number of the slice>`. */
export const VALUE_PATH = '/.value/';
