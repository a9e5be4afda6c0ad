import type { PageCommand, PageCommandKind, PageCommands } from '../../../../shared/page-commands.ts';
import { track } from '../../../lib/track.ts';
import type { CommandHostContext, CommandParams } from '../command-context.ts';
import { captureCommands } from './captures.ts';
import { datasetCommands } from './datasets.ts';
import { navigate } from './navigate.ts';
import { reviewCommands } from './reviews.ts';
import { closeTab, getState } from './window.ts';

type Answer<Kind extends PageCommandKind> = PageCommands[Kind]['answer'];

const COMMANDS: {
  readonly [Kind in PageCommandKind]: (
    params: CommandParams,
    context: CommandHostContext,
  ) => Answer<Kind> | Promise<Answer<Kind>>;
} = {
  ...captureCommands,
  ...datasetCommands,
  ...reviewCommands,
  'ui.navigate': navigate,
  'ui.closeTab': closeTab,
  'ui.getState': getState,
};

/** Gives what the agent is answered. What it is refused, it reads in the error's message. */
export async function handleCommand({ kind, params }: PageCommand, context: CommandHostContext): Promise<unknown> {
  track('MCP Command Received', { kind });
  if (!Object.hasOwn(COMMANDS, kind)) throw new Error(`Unknown MCP command kind: ${kind}`);
  return COMMANDS[kind as PageCommandKind](params, context);
}
