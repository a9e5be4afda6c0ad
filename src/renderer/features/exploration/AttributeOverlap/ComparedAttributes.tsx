/*
 * Hands the records and names of both compared entities to the overlap chart, with a filter scope
 * that belongs to this comparison and an axes key that is the same for all.
 */
import type { CompareInput } from '../Compare/compare-input.ts';
import { AttributeOverlap } from './AttributeOverlap.tsx';

/** Where the values of two entities meet. */
export function ComparedAttributes({ sides: [a, b], config, compareKey }: CompareInput) {
  return (
    <AttributeOverlap
      recordsA={a.shownRecords}
      recordsB={b.shownRecords}
      config={config}
      nameA={a.name}
      nameB={b.name}
      filterScope={compareKey}
      axesKey="compare-overlap-axes"
    />
  );
}
