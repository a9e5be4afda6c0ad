import { stat } from 'node:fs/promises';
import { hasRunFor } from './running-time.ts';

const ANSWER_MS = 500;
/** Few questions to the disks are under way at a time: what keeps silent is not asked again meanwhile. */
const silent = new Set<string>();

/** A network drive that is gone may take a minute to say so: until then, what lies on it counts as gone. */
export async function isFolder(path: string): Promise<boolean> {
  if (silent.has(path)) return false;
  const asked = stat(path).then(
    (found) => found.isDirectory(),
    () => false,
  );
  const answer = await Promise.race([asked, hasRunFor(ANSWER_MS).then(() => null)]);
  if (answer !== null) return answer;
  silent.add(path);
  void asked.then(() => silent.delete(path));
  return false;
}
