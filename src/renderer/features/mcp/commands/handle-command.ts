/*
 * Dispatches a command from an agent to the function for its kind. The handlers of the
 * neighbouring modules are merged into one table, and whatever the chosen one returns or throws
 * goes back to the caller.
 */
import type { AnswerOf, PageCommand, PageCommandKind, ParamsOf } from '../../../../shared/page-commands.ts';
import { track } from '../../../lib/track.ts';
import type { CommandHostContext } from '../command-context.ts';
import { captureCommands } from './captures.ts';
import { datasetCommands } from './datasets.ts';
import { navigate } from './navigate.ts';
import { reviewCommands } from './reviews.ts';
import { closeTab, getBegunWork, getState } from './window.ts';

/**
 * The mapped type asks for a handler for each kind, so a new kind without one doesn't compile.
 */
const COMMANDS: {
  readonly [Kind in PageCommandKind]: (
    params: ParamsOf<Kind>,
    context: CommandHostContext,
  ) => AnswerOf<Kind> | Promise<AnswerOf<Kind>>;
} = {
  ...captureCommands,
  ...datasetCommands,
  ...reviewCommands,
  'ui.navigate': navigate,
  'ui.closeTab': closeTab,
  'ui.getState': getState,
  'ui.getBegunWork': getBegunWork,
};

/** Gives what the agent is answered. What it is refused, it reads in the error's message. */
export async function handleCommand({ kind, params }: PageCommand, context: CommandHostContext): Promise<unknown> {
  track('MCP Command Received', { kind });
  // Only the table's own keys count. A plain lookup of 'toString' would find an inherited function
  // and call it.
  if (!Object.hasOwn(COMMANDS, kind)) throw new Error(`Unknown MCP command kind: ${kind}`);
  return COMMANDS[kind as PageCommandKind](params as never, context); // the types of both ends are one
}
