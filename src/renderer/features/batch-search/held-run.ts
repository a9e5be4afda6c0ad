import type { BatchSearchMetadata } from '../../../shared/batch-search.ts';
import { vandrelBridge } from '../../lib/bridge.ts';

type Run = Pick<BatchSearchMetadata, 'runId' | 'list'>;

/**
 * The main process has only the last few runs at hand. One that a list keeps is opened again when its turn comes, so
 * that any number of results can stand side by side.
 */
export async function askOfRun<Answer>({ runId, list }: Run, ask: () => Promise<Answer>): Promise<Answer> {
  try {
    return await ask();
  } catch (error) {
    if (!list) throw error;
    try {
      await vandrelBridge().screeningLists.openRun(list.listId, runId);
    } catch {
      throw error;
    }
    return ask();
  }
}
