import { useEffect, useRef, useState } from 'react';
import { defaultAxisIds } from '../../../../shared/fingerprint.ts';
import { mapWithPool } from '../../../../shared/pool.ts';
import { loadReviewEntity } from '../../../review/case-entities.ts';
import { type ReviewCaseFacts, reviewCaseFacts } from '../../../review/case-facts.ts';
import type { ReviewCase, ReviewEngine } from '../../../review/engine.ts';

const FETCH_CONCURRENCY = 6;
/** Answers come one by one, and a table reads all its rows anew for each change. */
const SHOW_EVERY_MS = 250;

type FactsByCase = ReadonlyMap<string, ReviewCaseFacts>;
const NOTHING: FactsByCase = new Map();

class Round {
  readonly generation: number;
  readonly facts = new Map<string, ReviewCaseFacts>();
  readonly asked = new Set<string>();
  readonly end = new AbortController();
  constructor(generation: number) {
    this.generation = generation;
  }
}

/**
 * What the entities of the listed cases say, as they arrive. Another generation reads them all anew; what is known stays
 * until then, as the queue is read again whenever records have come or gone.
 */
export function useCaseFacts(cases: readonly ReviewCase[], engine: ReviewEngine, generation: number): FactsByCase {
  const [shown, setShown] = useState(NOTHING);
  const current = useRef<Round>(undefined);

  useEffect(() => {
    if (current.current?.generation !== generation) {
      current.current?.end.abort();
      current.current = new Round(generation);
    }
    const { facts, asked, end } = current.current;
    const missing = cases.filter(({ id }) => !asked.has(id));
    if (missing.length === 0) return;
    for (const { id } of missing) asked.add(id);
    void readFacts(missing, engine, end.signal, facts, () => setShown((known) => new Map([...known, ...facts])));
  }, [cases, engine, generation]);

  useEffect(
    () => () => {
      current.current?.end.abort();
      current.current = undefined;
    },
    [],
  );
  return shown;
}

async function readFacts(
  cases: readonly ReviewCase[],
  engine: ReviewEngine,
  signal: AbortSignal,
  facts: Map<string, ReviewCaseFacts>,
  show: () => void,
): Promise<void> {
  const axisIds = defaultAxisIds(engine.config);
  const reader = readingOnce(engine);
  const timer = setInterval(() => !signal.aborted && facts.size > 0 && show(), SHOW_EVERY_MS);
  await mapWithPool(
    cases,
    FETCH_CONCURRENCY,
    async (reviewCase) => {
      const entity = await loadReviewEntity(reader, reviewCase).catch((error) => {
        console.error('[review] failed to load the entity for case', reviewCase.id, error);
        return null;
      });
      facts.set(reviewCase.id, reviewCaseFacts(reviewCase, entity, engine.config, axisIds));
    },
    { signal },
  );
  clearInterval(timer);
  if (!signal.aborted) show();
}

/** Cases of namesakes ask about the same entities over and over. */
function readingOnce(engine: ReviewEngine): ReviewEngine {
  const entities = new Map<string, ReturnType<ReviewEngine['entityByRecord']>>();
  return {
    ...engine,
    entityByRecord(recordId) {
      const entity = entities.get(recordId) ?? engine.entityByRecord(recordId);
      entities.set(recordId, entity);
      return entity;
    },
  };
}
