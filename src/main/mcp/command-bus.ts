import { randomUUID } from 'node:crypto';
import { setTimeout as sleep } from 'node:timers/promises';
import { channelOf } from '../../shared/bridge/channel-names.ts';
import type { CommandReply } from '../../shared/ipc-contracts/agent-commands.ts';
import type { AnswerOf, PageCommand, PageCommandKind, ParamsOf } from '../../shared/page-commands.ts';
import { desktop } from '../desktop.ts';

const DEFAULT_TIMEOUT_MS = 20_000;
const CAPTURE_TIMEOUT_MS = 30_000;
const LONG_OP_TIMEOUT_MS = 30 * 60_000;

/** A view that a command has opened is drawn after its answer; a map in a minimised window would go on loading for ever. */
const SETTLING_MS = 10_000;

function timeoutOf(kind: PageCommandKind): number {
  if (kind === 'import.file' || kind === 'batch.delete') return LONG_OP_TIMEOUT_MS;
  return kind.startsWith('export.') ? CAPTURE_TIMEOUT_MS : DEFAULT_TIMEOUT_MS;
}

/** The commands that the page hasn't answered yet, by their ids. */
const pending = new Map<string, (reply: CommandReply) => void>();

/** An answer that comes too late is dropped. */
export function takeReply(reply: CommandReply): void {
  pending.get(reply.requestId)?.(reply);
}

/** Also what only some members of a union have. */
type NamesIn<Params> = Params extends unknown ? keyof Params : never;
/** What a tool takes goes on as it is: the type check finds what the page wouldn't know. */
type KnownTo<Kind extends PageCommandKind, Given> = Given & {
  [Name in Exclude<keyof Given, NamesIn<ParamsOf<Kind>>>]: never;
};

/** Has the page do something as the user would, and gives its answer; rejects with the page's own message. */
export async function sendRendererCommand<Kind extends PageCommandKind, Given extends ParamsOf<Kind>>(
  kind: Kind,
  params: KnownTo<Kind, Given>,
): Promise<AnswerOf<Kind>> {
  const [window] = desktop().windows();
  if (!window) throw new Error('No Amblet window is open to run the command.');
  const requestId = randomUUID();
  const timeoutMs = timeoutOf(kind);
  const { promise: answered, resolve, reject } = Promise.withResolvers<unknown>();
  const leave = () =>
    reject(
      new Error(
        `The Amblet window was closed or loaded again while '${kind}' ran. See what it has done before you repeat it.`,
      ),
    );
  const stops = [window.on('pageLeft', leave), window.on('closed', leave)];
  const timer = setTimeout(
    () => reject(new Error(`Renderer command '${kind}' timed out after ${timeoutMs}ms.`)),
    timeoutMs,
  );
  pending.set(requestId, ({ ok, data, error }) =>
    ok ? resolve(data) : reject(new Error(error || 'Renderer command failed')),
  );
  try {
    const send = async () => {
      window.send(channelOf('mcpCommand.onRequest'), { requestId, kind, params: { ...params } } satisfies PageCommand);
      await answered;
      await sleep(SETTLING_MS, undefined, { ref: false });
    };
    window.whileAwake(send).catch(reject);
    return (await answered) as AnswerOf<Kind>;
  } finally {
    pending.delete(requestId);
    clearTimeout(timer);
    for (const stop of stops) stop();
  }
}
