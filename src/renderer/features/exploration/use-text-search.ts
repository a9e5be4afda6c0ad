import { useMemo } from 'react';
import type { FoundEntity } from '../lookup/found-entity.ts';
import type { SearchParams } from '../lookup/use-search-results.ts';
import { useEntityByRecordLookup, useEntityLookup } from './use-entity-lookup.ts';

/** What has become of the free text. */
export type TextSearch =
  | { stage: 'idle' | 'pending' }
  | { stage: 'found'; entity: FoundEntity }
  | { stage: 'unread'; reason: 'no-assistant' }
  | { stage: 'failed'; message: string };

/** Takes free text for the id of an entity, then for that of a record. Beside chips it can't be either. */
export function useTextSearch(text: string, chipParams: SearchParams | null, isReady: boolean): TextSearch {
  const wanted = text.trim();
  const mayBeId = wanted !== '' && chipParams === null && isReady;
  const byId = useEntityLookup(mayBeId ? wanted : null);
  const isRecordWanted = mayBeId && byId.settled && !byId.entity;
  const byRecord = useEntityByRecordLookup(isRecordWanted ? wanted : null);

  const entity = (mayBeId && (byId.entity ?? (isRecordWanted ? byRecord.entity : null))) || null;
  const isMissed = !mayBeId || (isRecordWanted && byRecord.settled);
  const failure = mayBeId ? (byId.error ?? byRecord.error)?.message : undefined;
  return useMemo(() => {
    if (wanted === '') return { stage: 'idle' };
    if (entity) return { stage: 'found', entity: { ...entity, score: 1, hitScore: 1 } };
    if (!isReady || !isMissed) return { stage: 'pending' };
    // An id that couldn't be looked up may well exist.
    return failure === undefined ? { stage: 'unread', reason: 'no-assistant' } : { stage: 'failed', message: failure };
  }, [wanted, entity, isReady, isMissed, failure]);
}
