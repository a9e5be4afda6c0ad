import { type RefObject, useEffect } from 'react';
import { useWorkspaceTab } from '../workspace-tab.ts';
import { type CaptureTarget, registerCaptureTarget } from './capture-registry.ts';

type Shown<Target = CaptureTarget> = Target extends CaptureTarget ? Omit<Target, 'getEl'> : never;

/** Lets agents take a picture of a card, while its tab is in front: behind another one, there is nothing to draw. */
export function useCaptureTarget(shown: Shown | null, card: RefObject<HTMLElement | null>): void {
  const isInFront = useWorkspaceTab()?.active ?? true;
  useEffect(() => {
    if (isInFront && shown) return registerCaptureTarget({ ...shown, getEl: () => card.current });
  }, [isInFront, shown, card]);
}
