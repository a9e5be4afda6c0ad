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

/** The page's answer to a question of the main process. */
export interface AnswerMessage {
  answer: number;
  value?: unknown;
  failure?: string;
}

export type PageMessage = CallMessage | OneWayMessage | AnswerMessage;

export interface Question {
  name: string;
  payload: unknown;
}

/** Begins each text that the page posts. */
export const PageText = {
  /** A short value, or nothing after slices: the message is complete. */
  complete: '.',
  slice: '+',
  /** The slices so far are worth nothing: the value has turned out to be one that can't cross. */
  dropped: '-',
} as const;

/** A message for the page goes to the number of a call or question, or to the name of an event. */
export type MainMessageKind = 'answer' | 'failure' | 'event' | 'question';

/** What the main process finds in the page. */
export interface PagePort {
  /** `text` is the short value itself. */
  receive(kind: MainMessageKind, target: number | string, text: string): void;
  /** The value is long: the page fetches it, slice by slice, from its own origin. */
  collect(kind: MainMessageKind, target: number | string, valueId: number): void;
  /** A file whose path the page has asked for: only the browser's own protocol tells it. */
  file(request: number, index: number): unknown;
}

/** Begins the channels on which the shell's own halves speak; all others belong to the program. */
export const SHELL_CHANNEL = 'shell:';

/** Under it lie the slices of long values: `/.value/<value id>/<number of the slice>`. */
export const VALUE_PATH = '/.value/';
