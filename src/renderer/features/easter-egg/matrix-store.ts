import { useEffect } from 'react';
import { KeyedStore, useStored } from '../../lib/keyed-store.ts';

const onScreen = new KeyedStore(0);
const MATRICES = 'matrices';

/** Counts a match matrix until it is released. */
export function showMatrix(): () => void {
  const add = (change: number) => onScreen.set(MATRICES, onScreen.get(MATRICES) + change);
  add(1);
  return () => add(-1);
}

export const useMatrixOnScreen = (): boolean => useStored(onScreen, MATRICES) > 0;

/** For a match matrix: the logo changes while one is visible. */
export function useReportMatrixOnScreen(visible: boolean): void {
  useEffect(() => {
    if (visible) return showMatrix();
  }, [visible]);
}
