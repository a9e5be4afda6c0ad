import type { ExternalInstanceRef } from '../../shared/external-state.ts';

// An import goes on to its instance, whatever is connected meanwhile. Only who takes the instance away ends it.

interface RunningImport {
  instance: ExternalInstanceRef;
  end: AbortController;
}

const running = new Set<RunningImport>();

export async function asRunningImport<Result>(
  instance: ExternalInstanceRef,
  run: (signal: AbortSignal) => Promise<Result>,
): Promise<Result> {
  const one = { instance, end: new AbortController() };
  running.add(one);
  try {
    return await run(one.end.signal);
  } finally {
    running.delete(one);
  }
}

export function endImportsInto(instanceId: string): void {
  for (const { instance, end } of running) {
    if (instance.instanceId === instanceId) end.abort(new Error(`The profile "${instance.name}" was deleted.`));
  }
}

/** The names of the cloud instances that imports are on their way to: these end with the account's session. */
export function importsOfAccount(): string[] {
  const names = Array.from(running, ({ instance }) => (instance.origin === 'unmanaged' ? [] : instance.name)).flat();
  return [...new Set(names)];
}
