import { channelOf } from '../../shared/bridge/channel-names.ts';
import { type Handled, PayloadError } from '../../shared/bridge/members.ts';
import { type Handler, members, type OneWayName, type RequestName } from '../../shared/channels.ts';
import { log } from '../logger.ts';

/** Where each area registers what it does for the page's calls. */
export interface Registry {
  /** The arguments have passed the call's schemas when the handler gets them; what it throws reaches the page. */
  handle<N extends RequestName | OneWayName>(name: N, handler: Handler<N>): void;
}

/** The main process's end of the bridge: finds and runs the one handler of each call. */
export class HandlerRegistry implements Registry {
  readonly #handlers = new Map<string, (args: unknown[]) => unknown>();

  // A field, so that a module can take it out of the registry: `({ handle }: Registry) => ...`.
  handle: Registry['handle'] = (name, handler) => {
    const channel = channelOf(name);
    if (this.#handlers.has(channel)) throw new Error(`${name} has two handlers`);
    const { parse } = members.get(name) as Handled;
    this.#handlers.set(channel, (args) => (handler as (...payload: unknown[]) => unknown)(...parse(args)));
  };

  has(name: RequestName | OneWayName): boolean {
    return this.#handlers.has(channelOf(name));
  }

  async answer(channel: string, args: unknown[]): Promise<unknown> {
    const handler = this.#handlers.get(channel);
    if (!handler) throw new Error(`Nothing answers ${channel}`);
    try {
      return await handler(args);
    } catch (error) {
      // Only the message crosses; the stack and the cause would be lost.
      if (!(error instanceof PayloadError)) log.debug(`[ipc] ${channel} failed:`, error);
      throw error;
    }
  }

  /** For messages whose sender waits for no answer. */
  async receive(channel: string, payload: unknown): Promise<void> {
    await this.answer(channel, [payload]).catch(() => {});
  }
}
