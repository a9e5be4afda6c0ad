import { type RefObject, useEffect, useEffectEvent, useMemo, useRef, useState } from 'react';
import { SLOT_LETTERS } from '../../../../shared/dataset-overlap.ts';
import type { OverlapMode } from '../../../../shared/diagram-modes.ts';
import { useCaptureTarget } from '../../../lib/pictures/use-capture-target.ts';
import { overlapModeController, vennDatasetsController } from '../../../lib/steering/overlap-controllers.ts';

/** How the overlap is drawn: the user and agents choose it. `card` is what agents get a picture of. */
export function useOverlapMode(): {
  mode: OverlapMode;
  setMode: (mode: OverlapMode) => void;
  card: RefObject<HTMLElement | null>;
} {
  const [mode, setMode] = useState<OverlapMode>(() => overlapModeController.getPending()?.value ?? 'venn');
  const card = useRef<HTMLElement>(null);
  useEffect(() => {
    overlapModeController.consumePending(); // it is what the first render shows
    return overlapModeController.subscribe(setMode);
  }, []);
  useEffect(() => {
    overlapModeController.setActive(mode);
    return () => overlapModeController.clearActive(mode);
  }, [mode]);
  const shown = useMemo(() => ({ kind: 'overlap', mode }) as const, [mode]);
  useCaptureTarget(shown, card);
  return { mode, setMode, card };
}

/**
 * The datasets in the circles of the Venn diagram. One that is gone leaves its circle to the next; when all are gone, the
 * first ones of the list take their places.
 */
export function useVennSlots(
  datasetIds: readonly string[],
): readonly [slots: readonly string[], setSlots: (slots: readonly string[]) => void] {
  const known = (ids: readonly string[]) =>
    [...new Set(ids)].filter((id) => datasetIds.includes(id)).slice(0, SLOT_LETTERS.length);
  const [slots, setSlots] = useState<readonly string[]>(() => known(vennDatasetsController.getPending()?.value ?? []));

  const left = known(slots);
  const areAllThere = left.length === slots.length && (left.length > 0 || datasetIds.length === 0);
  const shown = areAllThere ? slots : left.length > 0 ? left : known(datasetIds);
  if (shown !== slots) setSlots(shown);

  const follow = useEffectEvent((ids: readonly string[]) => {
    const wanted = known(ids);
    if (wanted.length > 0) setSlots(wanted);
  });
  useEffect(() => {
    vennDatasetsController.consumePending();
    return vennDatasetsController.subscribe((ids) => follow(ids));
  }, []);
  useEffect(() => {
    vennDatasetsController.setActive(shown);
    return () => vennDatasetsController.clearActive(shown);
  }, [shown]);
  return [shown, setSlots];
}
