import { useNavigate, useRouter } from '@tanstack/react-router';
import { useEffect, useReducer, useRef } from 'react';
import { messageOf } from '../../../shared/error-message.ts';
import type { PageCommand } from '../../../shared/page-commands.ts';
import { useActiveConnection } from '../../connection/active-connection.ts';
import { useBulkWork } from '../../connection/use-bulk-work.ts';
import { useVandrel } from '../../connection/VandrelStoreProvider.tsx';
import { vandrelBridge } from '../../lib/bridge.ts';
import { useLatestCallback } from '../../lib/use-latest-callback.ts';
import { useReviewActor } from '../../review/actor.ts';
import { useReviewEngine } from '../../review/use-review-engine.ts';
import { useExplorationWorkspace } from '../workspace/ExplorationWorkspaceProvider.tsx';
import type { CommandHostContext } from './command-context.ts';

/** Runs what agents ask of the window, with the page's own operations, and answers each command once. */
export function McpCommandHost(): null {
  const latestContext = useCommandHostContext();
  const arrived = useRef<PageCommand[]>([]);
  const [, renderAgain] = useReducer((count: number) => count + 1, 0);
  useEffect(
    () =>
      vandrelBridge().mcpCommand.onRequest((command) => {
        arrived.current.push(command);
        // What the main process told before, such as that the engine is ready, may still have to be rendered.
        renderAgain();
      }),
    [],
  );
  useEffect(() => {
    const context = latestContext();
    if (!context.workspace.isLoaded) return; // a tab opened now would be gone when the stored ones come
    for (const command of arrived.current.splice(0)) void answer(command, context);
  });
  return null;
}

async function answer(command: PageCommand, context: CommandHostContext): Promise<void> {
  const { requestId } = command;
  const { mcpCommand } = vandrelBridge();
  try {
    // Most windows never see an agent.
    const { handleCommand } = await import('./commands/handle-command.ts');
    mcpCommand.reply({ requestId, ok: true, data: await handleCommand(command, context) });
  } catch (error) {
    mcpCommand.reply({ requestId, ok: false, error: messageOf(error) });
  }
}

function useCommandHostContext(): () => CommandHostContext {
  const router = useRouter();
  const navigate = useNavigate();
  const connection = useActiveConnection();
  const bulkWork = useBulkWork();
  const workspace = useExplorationWorkspace();
  const { profiles } = useVandrel();
  const reviewActor = useReviewActor();
  const reviewEngine = useReviewEngine();
  const latest: () => CommandHostContext = useLatestCallback(() => ({
    latest,
    connection,
    bulkWork,
    navigate,
    location: router.state.location,
    workspace,
    profileIds: () => profiles.map(({ id }) => id),
    reviewActor,
    reviewEngine,
  }));
  return latest;
}
