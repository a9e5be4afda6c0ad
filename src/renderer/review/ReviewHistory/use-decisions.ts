import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { messageOf } from '../../../shared/error-message.ts';
import { useWhenInView } from '../../lib/use-when-in-view.ts';
import type { ReviewDecision, ReviewEngine } from '../engine.ts';
import { listReviewDecisions, onReviewChanged } from '../queue.ts';

const PAGE_SIZE = 20;

interface Loaded {
  decisions: readonly ReviewDecision[];
  cursor: string | null;
  reading: 'first' | 'more' | null;
  error: string | null;
}

const START: Loaded = { decisions: [], cursor: null, reading: 'first', error: null };

/** The decisions about these records, a page at a time, from the first one again after each change of the reviews. */
export function useDecisions(engine: ReviewEngine | null, recordIds: readonly string[]) {
  const [loaded, setLoaded] = useState(START);
  const rounds = useRef(0);

  const read = async (cursor?: string) => {
    const round = ++rounds.current; // a page that was asked for before doesn't belong to the list any more
    if (!engine || recordIds.length === 0) {
      setLoaded({ ...START, reading: null });
      return;
    }
    setLoaded((before) => ({ ...before, reading: cursor ? 'more' : 'first', error: null }));
    const next = await listReviewDecisions(engine, { recordIds, limit: PAGE_SIZE, ...(cursor && { cursor }) }).then(
      (page) => (before: Loaded) => ({
        decisions: cursor ? [...before.decisions, ...page.decisions] : page.decisions,
        cursor: page.nextCursor ?? null,
        reading: null,
        error: null,
      }),
      (error) => (before: Loaded) => ({ ...before, reading: null, error: messageOf(error) }),
    );
    if (round === rounds.current) setLoaded(next);
  };
  const readFirst = useEffectEvent(() => void read());
  const changed = useWhenInView(() => void read());

  const asked = recordIds.join('\n');
  // biome-ignore lint/correctness/useExhaustiveDependencies: read anew for other records
  useEffect(() => {
    readFirst();
    const unsubscribe = onReviewChanged(changed);
    return () => {
      unsubscribe();
      rounds.current++;
    };
  }, [engine, asked]);

  const loadMore = () => {
    if (loaded.cursor && !loaded.reading) void read(loaded.cursor);
  };
  return { ...loaded, loadMore };
}
