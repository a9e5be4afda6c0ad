import type { Handle } from './value-index.ts';

const NO_VALUE = 0;
const SEVERAL_VALUES = 255;

/**
 * A byte for each record's value. A search for a common surname finds thousands of records, and each look at a record's
 * texts waits for the memory. The bytes of all records stay in the processor's cache and rule nearly all of them out.
 */
export class Fingerprints {
  #bytes = new Uint8Array(1024);

  put(handle: Handle, texts: readonly string[]): void {
    if (handle >= this.#bytes.length) {
      const bytes = new Uint8Array(2 * handle);
      bytes.set(this.#bytes);
      this.#bytes = bytes;
    }
    this.#bytes[handle] = texts.length === 0 ? NO_VALUE : texts.length > 1 ? SEVERAL_VALUES : fingerprintOf(texts[0]!);
  }

  /** Tells the records that have other values only; a few of them pass. */
  contradicting(texts: readonly string[]): (handle: Handle) => boolean {
    const bytes = this.#bytes;
    if (texts.length < 3) {
      const [first, second] = [fingerprintOf(texts[0]!), fingerprintOf(texts.at(-1)!)];
      return (handle) => {
        const byte = bytes[handle]!;
        return byte !== first && byte !== second && byte !== NO_VALUE && byte !== SEVERAL_VALUES;
      };
    }
    const isOther = new Uint8Array(256).fill(1);
    isOther[NO_VALUE] = isOther[SEVERAL_VALUES] = 0;
    for (const text of texts) isOther[fingerprintOf(text)] = 0;
    return (handle) => isOther[bytes[handle]!] === 1;
  }
}

function fingerprintOf(text: string): number {
  let sum = 0;
  for (let at = 0; at < text.length; at++) sum = (31 * sum + text.charCodeAt(at)) >>> 0;
  return 1 + (sum % 254);
}
