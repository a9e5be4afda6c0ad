import type { HandlerRegistry } from '../../src/main/ipc/registry.ts';
import { channelOf } from '../../src/shared/bridge/channel-names.ts';
import type { RequestName } from '../../src/shared/channels.ts';
import { SliceReader, WrittenValue } from '../../src/shared/wire/value-slices.ts';

/** Calls the main process as the page would: long answers come in slices. */
export function bridgeCall(registry: HandlerRegistry) {
  // biome-ignore lint/suspicious/noExplicitAny: each call has its own answer
  return async (name: RequestName, ...args: unknown[]): Promise<any> => {
    const answer = await registry.answer(channelOf(name), args);
    if (!(answer instanceof WrittenValue)) return answer;
    const reader = new SliceReader();
    for await (const slice of answer.slices) await reader.add(slice);
    return reader.value;
  };
}
