type InTurn = <T>(task: () => T | Promise<T>) => Promise<T>;

/** Runs tasks one at a time, in the order of the calls; one that fails doesn't keep the next from its turn. */
export function serialQueue(): InTurn {
  let last: Promise<unknown> = Promise.resolve();
  return (task) => {
    const result = last.then(() => task());
    last = result.catch(() => {});
    return result;
  };
}

/** A serial queue for each key, kept only while it has something to do. */
export function keyedQueue(): <T>(key: string, task: () => T | Promise<T>) => Promise<T> {
  const queues = new Map<string, { inTurn: InTurn; tasks: number }>();
  return async (key, task) => {
    const queue = queues.get(key) ?? { inTurn: serialQueue(), tasks: 0 };
    queues.set(key, queue);
    queue.tasks++;
    try {
      return await queue.inTurn(task);
    } finally {
      if (--queue.tasks === 0) queues.delete(key);
    }
  };
}
