/*
 * Turns an outline of dotted names into nested objects whose functions pass their arguments to the
 * transport. The kind beside a name picks the function from `memberOf`, and the channel is worked
 * out once, while building.
 */
import { channelOf } from '../shared/bridge/channel-names.ts';
import type { Bridge, BridgeOutline } from '../shared/channels.ts';
import type { Transport } from './transport.ts';

const memberOf = {
  request:
    (channel: string, transport: Transport) =>
    (...args: unknown[]) =>
      transport.call(channel, args),
  'one-way': (channel: string, transport: Transport) => (payload: unknown) => transport.send(channel, payload),
  event: (channel: string, transport: Transport) => (listener: (payload: unknown) => void) =>
    transport.on(channel, listener),
  local: (_channel: string, transport: Transport) => (file: File) => transport.pathForFile(file),
};

interface Namespace {
  [key: string]: Namespace | ((...args: never[]) => unknown);
}

/** Checks nothing and keeps nothing: every member is one message. */
export function buildBridge(outline: BridgeOutline, transport: Transport): Bridge {
  const bridge: Namespace = {};
  for (const [name, kind] of Object.entries(outline)) {
    // For `saas.attached.remove`, the member is `remove` and the path left over is `saas`,
    // `attached`.
    const path = name.split('.');
    const member = path.pop() as string;
    let namespace = bridge;
    for (const key of path) {
      // Names that begin alike share a namespace; replacing it would drop the members added
      // before.
      namespace[key] ??= {};
      namespace = namespace[key] as Namespace;
    }
    namespace[member] = memberOf[kind](channelOf(name), transport);
  }
  return bridge as unknown as Bridge;
}
