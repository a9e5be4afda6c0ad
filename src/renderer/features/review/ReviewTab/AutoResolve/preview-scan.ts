import { messageOf } from '../../../../../shared/error-message.ts';
import type { ReviewEngine } from '../../../../review/engine.ts';
import { type AutoResolveFilters, matchesFilters, type ScannedCase, scanOpenCases } from './run/scan.ts';

export const PREVIEW_ROWS = 5;
const MOST_READ = 200;

export interface PreviewState {
  cases: readonly ScannedCase[];
  /** What they were read for. */
  filters: AutoResolveFilters | null;
  isReading: boolean;
  /** The queue has no further cases, or can't be read on. */
  isComplete: boolean;
  error: string | null;
}

/** Reads the queue as a run would, page by page, as far as the preview needs it. */
export class PreviewScan {
  readonly #stop = new AbortController();
  readonly #queue: ReturnType<typeof scanOpenCases>;
  readonly #onChange: (state: PreviewState) => void;
  readonly #cases: ScannedCase[] = [];
  #filters: AutoResolveFilters | null = null;
  #isReading = false;
  #isComplete = false;
  #error: string | null = null;

  constructor(engine: ReviewEngine, onChange: (state: PreviewState) => void) {
    this.#queue = scanOpenCases({ engine, signal: this.#stop.signal });
    this.#onChange = onChange;
  }

  stop(): void {
    this.#stop.abort();
  }

  #publish(): void {
    if (this.#stop.signal.aborted) return;
    this.#onChange({
      cases: [...this.#cases],
      filters: this.#filters,
      isReading: this.#isReading,
      isComplete: this.#isComplete,
      error: this.#error,
    });
  }

  /** Goes on as long as too few of the cases match. While it reads, it takes up other filters. */
  async readFor(filters: AutoResolveFilters): Promise<void> {
    this.#filters = filters;
    if (this.#isReading) return;
    this.#isReading = true;
    try {
      while (!this.#isEnough()) {
        this.#publish();
        await this.#readPage();
      }
    } catch (error) {
      this.#isComplete = true;
      this.#error = messageOf(error);
    }
    this.#isReading = false;
    this.#publish();
  }

  async #readPage(): Promise<void> {
    for (;;) {
      const { value, done } = await this.#queue.next();
      if (value) this.#cases.push(value);
      if (done) this.#isComplete = true;
      if (!value || value.lastOfPage) return;
    }
  }

  #isEnough(): boolean {
    if (this.#isComplete || this.#cases.length >= MOST_READ) return true;
    return this.#cases.filter(({ facts }) => matchesFilters(facts, this.#filters!)).length >= PREVIEW_ROWS;
  }
}
