import { useEffect, useState } from 'react';
import type { CompareMode } from '../../../../shared/diagram-modes.ts';
import { useRequests } from '../../../lib/steering/table-steering.ts';
import { compareModes } from './mode-controller.ts';

/** The view that a comparison shows: the one that the user or an agent has asked for last, where it can be shown. */
export function useCompareMode(
  compareKey: string,
  canShow: (mode: CompareMode) => boolean,
): [mode: CompareMode, change: (mode: CompareMode) => void] {
  const [wanted, setWanted] = useState<CompareMode>(() => compareModes.getPending(compareKey)?.value ?? 'golden');
  const mode = canShow(wanted) ? wanted : 'golden';
  useRequests(compareModes, compareKey, setWanted);
  useEffect(() => {
    compareModes.setActive(compareKey, mode);
    return () => compareModes.clearActive(compareKey, mode);
  }, [compareKey, mode]);
  return [mode, setWanted];
}
