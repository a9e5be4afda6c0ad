import { useEffect, useState } from 'react';
import { messageOf } from '../../../../shared/error-message.ts';
import { isManualCase, loadReviewEntity, type ReviewEntity } from '../../../review/case-entities.ts';
import type { ReviewCase, ReviewEngine } from '../../../review/engine.ts';
import { bareRecordId } from '../../../review/impact.ts';

export interface CaseEntity {
  /** Null until it is there, and when it can't be read. */
  entity: ReviewEntity | null;
  error: string | null;
}

const NOTHING: CaseEntity = { entity: null, error: null };

/**
 * What a claimed case is drawn from, asked of the engine after the claim: before, its records were still free to change.
 * `round` reads it again, and what is on screen stays meanwhile.
 */
export function useReviewCaseEntity(
  engine: ReviewEngine | null,
  reviewCase: ReviewCase | null,
  round: number,
): CaseEntity {
  const [read, setRead] = useState<{ of: ReviewCase; result: CaseEntity }>();
  // biome-ignore lint/correctness/useExhaustiveDependencies: another round reads again
  useEffect(() => {
    if (!engine || !reviewCase) return;
    let isWanted = true;
    void readCaseEntity(engine, reviewCase).then((result) => isWanted && setRead({ of: reviewCase, result }));
    return () => {
      isWanted = false;
    };
  }, [engine, reviewCase, round]);
  return read && read.of === reviewCase ? read.result : NOTHING;
}

async function readCaseEntity(engine: ReviewEngine, reviewCase: ReviewCase): Promise<CaseEntity> {
  try {
    return { entity: await loadReviewEntity(engine, reviewCase), error: null };
  } catch (error) {
    console.error('[review] could not read the further entities of case', reviewCase.id, error);
    if (isManualCase(reviewCase)) return { entity: null, error: messageOf(error) };
    // Its own entity still shows what the links within it are about.
    return engine.entityByRecord(bareRecordId(reviewCase.recordIDs[0] ?? '')).then(
      (entity) => ({ entity, error: null }),
      (failure) => ({ entity: null, error: messageOf(failure) }),
    );
  }
}
