import type { BatchSearchMetadata } from '../../../shared/batch-search.ts';
import { vandrelBridge } from '../../lib/bridge.ts';
import { isRunShown } from './search-tabs.ts';

type Run = Pick<BatchSearchMetadata, 'runId' | 'list'>;

/**
 * The main process holds a run as long as a tab shows it. Only a search for which there was not enough memory takes all
 * others with it: those that a list keeps are then opened again.
 */
export async function askOfRun<Answer>({ runId, list }: Run, ask: () => Promise<Answer>): Promise<Answer> {
  try {
    return await ask();
  } catch (error) {
    if (!list || !isRunShown(runId)) throw error;
    try {
      await vandrelBridge().screeningLists.openRun(list.listId, runId);
    } catch {
      throw error;
    }
    return ask();
  }
}
