/*
 * Holds one selected key for each of the two diagrams, independent of each other. Each render
 * compares both keys with the current models before they are handed out, and clicks toggle them
 * from the state before.
 */
import { useState } from 'react';
import type { UpsetModel, VennModel } from '../../../../shared/dataset-overlap.ts';
import type { OverlapMode } from '../../../../shared/diagram-modes.ts';
import { track } from '../../../lib/track.ts';

export interface OverlapSelection {
  /** Empty for none. */
  region: string;
  intersection: string | null;
}

const NOTHING: OverlapSelection = { region: '', intersection: null };

/** What is selected in each of the two diagrams. A second click takes it back; so does its end, after a change of data. */
export function useOverlapSelection(venn: VennModel, upset: UpsetModel) {
  const [selection, setSelection] = useState(NOTHING);
  const isRegionGone = selection.region !== '' && !venn.regions.some(({ key }) => key === selection.region);
  const isIntersectionGone =
    selection.intersection !== null && !upset.intersections.some(({ key }) => key === selection.intersection);
  // Set while rendering, so React renders again before the page shows a key that is gone. It can't
  // loop, as '' and null never count as gone.
  if (isRegionGone || isIntersectionGone) {
    setSelection({
      region: isRegionGone ? NOTHING.region : selection.region,
      intersection: isIntersectionGone ? NOTHING.intersection : selection.intersection,
    });
  }
  // Reported for a click that takes a selection back, too.
  const clicked = (mode: OverlapMode) => track('Overlap Region Selected', { mode, datasets: venn.slots.length });
  return {
    ...selection,
    clickRegion(key: string) {
      clicked('venn');
      // With 'a' selected, 'a' gives '' and 'b' gives 'b'; the intersection stays.
      setSelection((before) => ({ ...before, region: before.region === key ? '' : key }));
    },
    clickIntersection(key: string) {
      clicked('upset');
      setSelection((before) => ({ ...before, intersection: before.intersection === key ? null : key }));
    },
    clear: (mode: OverlapMode) =>
      setSelection((before) => ({ ...before, ...(mode === 'venn' ? { region: '' } : { intersection: null }) })),
  };
}
