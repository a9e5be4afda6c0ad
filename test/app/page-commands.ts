/*
 * Hands a command straight to the page's port and catches the answer on its way back through the
 * bridge. A fresh id ties the two together.
 */
import type {} from '../../src/preload/main-process.ts'; // what pages have on their window
import { channelOf } from '../../src/shared/bridge/channel-names.ts';
import type { CommandReply } from '../../src/shared/ipc-contracts/agent-commands.ts';
import type { PageCommandKind, PageCommands } from '../../src/shared/page-commands.ts';
import { encodeValue } from '../../src/shared/wire/value-encoding.ts';
import type { Program } from './program.ts';

/** Sends the page a command as the main process does, and gives what it answers; a refusal rejects with its message. */
export async function pageCommand<Kind extends PageCommandKind>(
  { page }: Program,
  kind: Kind,
  params: PageCommands[Kind]['params'],
): Promise<PageCommands[Kind]['answer']> {
  const requestId = crypto.randomUUID();
  // Undefined pieces of the encoding are dropped; the others become the lines of one string.
  const text = [...encodeValue({ requestId, kind, params })].filter((piece) => piece !== undefined).join('\n');
  const reply = await page.evaluate(
    ([channel, id, command]) =>
      new Promise<CommandReply>((resolve) => {
        const { mcpCommand } = window.vandrel!;
        const { reply: pass } = mcpCommand;
        // This has to stand before the command arrives, or a quick answer would slip past. It
        // stays in place afterwards: the next call wraps it again, and an answer with a different
        // id goes on through pass.
        Object.assign(mcpCommand, {
          reply: (answer: CommandReply) => (answer.requestId === id ? resolve(answer) : pass(answer)),
        });
        window.vandrelPort!.receive('event', channel, command);
      }),
    [channelOf('mcpCommand.onRequest'), requestId, text] as const,
  );
  if (!reply.ok) throw new Error(reply.error);
  return reply.data as PageCommands[Kind]['answer'];
}
