import type { BegunWork } from '../../shared/page-commands.ts';
import { isPageSearching } from '../services/batch-search/batch-search.ts';
import { connectionInfo } from '../services/connection.ts';
import { sendRendererCommand } from './command-bus.ts';

const TOLD: { readonly [Work in BegunWork | 'search']: string } = {
  decision: 'the person at the window has begun to decide a review case',
  job: 'an import or a deletion is under way there',
  search: 'the person at the window is screening a file with it',
};

/** For whatever ends the session of the active profile: what was begun there would be lost with it. */
export async function refuseToEndWork(): Promise<void> {
  const { name, ready } = connectionInfo();
  if (!ready) return;
  // Where no window answers, nobody has begun anything there.
  const work = isPageSearching() ? 'search' : await sendRendererCommand('ui.getBegunWork', {}).catch(() => null);
  if (!work) return;
  throw new Error(
    `Nothing was changed: "${name}" has to go on running, as ${TOLD[work]}, and that would be lost. Wait until it is over, or ask the user.`,
  );
}
