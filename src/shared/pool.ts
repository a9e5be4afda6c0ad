/**
 * Maps the items through `fn`, at most `concurrency` at a time, with the results in the order of the items.
 *
 * An abort ends the pool quietly: what runs is awaited, and the slots of the items never started stay empty. Callers
 * that pass a signal look at it before they take the list for a whole one. The first failure fails the call, but the
 * other items still run; a caller that has to survive one catches it inside `fn`.
 */
export async function mapWithPool<T, R>(
  items: readonly T[],
  concurrency: number,
  fn: (item: T, index: number) => Promise<R>,
  { signal }: { signal?: AbortSignal | undefined } = {},
): Promise<R[]> {
  const results = new Array<R>(items.length);
  let next = 0;
  async function work() {
    while (next < items.length && !signal?.aborted) {
      const index = next++;
      const item = items[index];
      if (item !== undefined) results[index] = await fn(item, index);
    }
  }
  await Promise.all(Array.from({ length: Math.min(concurrency, items.length) }, work));
  return results;
}
