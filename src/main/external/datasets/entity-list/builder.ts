import type { SourceOverlapAggregate } from '../../../../shared/external-datasets.ts';
import { type EntityListCheckpoint, eachSources, writtenId } from './rows.ts';
import { SourceAggregator } from './source-aggregator.ts';

/** So many lines at most are passed over on the way to a row. */
const CHECKPOINT_ROWS = 50_000;
const LINE_FEED = 10;

/** Finds out all about a list while it is downloaded: its length, where rows begin, and how their sources overlap. */
export class EntityListBuilder {
  readonly checkpoints: EntityListCheckpoint[] = [];
  readonly #aggregator: SourceAggregator | undefined;
  readonly #sourcesOf = eachSources((sources) => sources);
  #bytes = 0;
  #lineFeeds = 0;
  #endsInLine = false;
  /** Of a line whose end is still to come. Decoded any earlier, letters of several bytes would break. */
  #begun: Uint8Array[] = [];

  constructor(withSources: boolean) {
    this.#aggregator = withSources ? new SourceAggregator() : undefined;
  }

  consume(chunk: Uint8Array): void {
    if (chunk.length === 0) return;
    let lastLineFeed = -1;
    for (let at = chunk.indexOf(LINE_FEED); at !== -1; at = chunk.indexOf(LINE_FEED, at + 1)) {
      // The first line names the columns: so many line feeds stand before the row that begins here.
      if (this.#lineFeeds % CHECKPOINT_ROWS === 0) {
        this.checkpoints.push({ rowIndex: this.#lineFeeds, byteOffset: this.#bytes + at + 1 });
      }
      this.#lineFeeds++;
      lastLineFeed = at;
    }
    this.#bytes += chunk.length;
    this.#endsInLine = lastLineFeed !== chunk.length - 1;
    if (this.#aggregator) this.#aggregate(chunk, lastLineFeed + 1);
  }

  /** For the progress. */
  rowsSoFar(): number {
    return Math.max(this.#lineFeeds - 1, 0);
  }

  /** After the last chunk. */
  finish(): { totalRows: number } {
    this.#addLines();
    return { totalRows: Math.max(this.#lineFeeds + Number(this.#endsInLine) - 1, 0) };
  }

  /** Nothing for a list without sources. */
  sourceAggregate(): SourceOverlapAggregate | undefined {
    return this.#aggregator?.result();
  }

  #aggregate(chunk: Uint8Array, endOfLines: number): void {
    if (endOfLines > 0) {
      this.#begun.push(chunk.subarray(0, endOfLines));
      this.#addLines();
    }
    // A copy: whoever downloads may use the chunk's memory again.
    if (endOfLines < chunk.length) this.#begun.push(chunk.slice(endOfLines));
  }

  #addLines(): void {
    const lines = Buffer.concat(this.#begun).toString().split('\n');
    this.#begun = [];
    for (const line of lines) {
      const id = writtenId(line);
      const sources = id !== undefined && this.#sourcesOf(line.slice(id.length));
      if (sources) this.#aggregator?.add(sources);
    }
  }
}
