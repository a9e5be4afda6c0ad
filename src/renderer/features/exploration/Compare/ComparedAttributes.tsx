/*
 * Hands the shown records of both sides to the overlap diagram, with compareKey as its filter
 * scope and a key of its own for the axes.
 */
import { AttributeOverlap } from '../../diagrams/AttributeOverlap/AttributeOverlap.tsx';
import type { CompareInput } from './compare-input.ts';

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
