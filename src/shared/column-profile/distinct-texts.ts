export interface DistinctTexts {
  /** Each text once, in the order of first appearance. */
  readonly texts: readonly string[];
  /** How often each of them occurs, at the same positions. */
  readonly counts: Int32Array;
}

// Another factor on each start, so that no file can be made whose texts all get the same hash.
const HASH_FACTOR = Math.floor(Math.random() * 2 ** 30) * 4 + 5;

/**
 * Counts how often each text occurs. `weightAt` tells how much the text at a position counts for; with 0 it is left out.
 *
 * Most columns of a large table hold almost as many values as rows. A `Map` takes three times as long for them, which
 * is most of the time that a column's profile may take.
 */
export function countDistinct(
  texts: readonly string[],
  weightAt: (position: number) => number = () => 1,
): DistinctTexts {
  const firstAt = new Int32Array(texts.length);
  const hashes = new Int32Array(texts.length);
  const counts = new Int32Array(texts.length);
  let size = 0;
  // A hash table with open addressing, at most half full. A slot holds a number from 1 for each text found so far.
  const slots = new Int32Array(2 ** Math.ceil(Math.log2(texts.length * 2 + 1)));
  const lastSlot = slots.length - 1;

  for (let position = 0; position < texts.length; position++) {
    const weight = weightAt(position);
    if (weight === 0) continue;
    const text = texts[position]!;
    const hash = hashOf(text);
    let slot = hash & lastSlot;
    let found = slots[slot]!;
    while (found !== 0 && (hashes[found - 1] !== hash || texts[firstAt[found - 1]!] !== text)) {
      slot = (slot + 1) & lastSlot;
      found = slots[slot]!;
    }
    if (found === 0) {
      firstAt[size] = position;
      hashes[size] = hash;
      found = ++size;
      slots[slot] = found;
    }
    counts[found - 1]! += weight;
  }
  const distinct = new Array<string>(size);
  for (let i = 0; i < size; i++) distinct[i] = texts[firstAt[i]!]!;
  return { texts: distinct, counts: counts.subarray(0, size) };
}

function hashOf(text: string): number {
  let hash = 0;
  for (let i = 0; i < text.length; i++) hash = Math.imul(hash ^ text.charCodeAt(i), HASH_FACTOR);
  // Multiplying carries changes upwards only, and the lowest bits choose the slot.
  return hash ^ (hash >>> 15);
}
