const TURN_MS = 8;

/** Work in turns: between two of them the process answers clicks, draws, and reads what has arrived. */
export class Turns {
  #endsAt = performance.now() + TURN_MS;

  get isOver(): boolean {
    return performance.now() >= this.#endsAt;
  }

  async next(): Promise<void> {
    // Both processes have it, and neither delays its messages as it does with timers.
    const { port1, port2 } = new MessageChannel();
    await new Promise<void>((resolve) => {
      port1.onmessage = () => resolve();
      port2.postMessage(null);
    });
    port1.close();
    this.#endsAt = performance.now() + TURN_MS;
  }
}

/** `Object.fromEntries` for long lists. */
export async function objectInTurns<T>(entries: Iterable<readonly [string, T]>): Promise<{ [key: string]: T }> {
  // Without the names that every object inherits: "__proto__" may be anybody's id.
  const object = Object.create(null);
  const turns = new Turns();
  for (const [key, value] of entries) {
    if (turns.isOver) await turns.next();
    object[key] = value;
  }
  return object;
}
