/** Runs tasks one at a time, in the order of the calls; one that fails doesn't keep the next from its turn. */
export function serialQueue(): <T>(task: () => T | Promise<T>) => Promise<T> {
  let last: Promise<unknown> = Promise.resolve();
  return (task) => {
    const result = last.then(() => task());
    last = result.catch(() => {});
    return result;
  };
}
