import { type RefObject, useEffect, useState } from 'react';
import { flushSync } from 'react-dom';

// Long drawings hold only what is in view. While a picture of their card is taken, they hold everything.

const TAKING = 'vr-taking-picture';

/** Has all that lies in the element draw itself whole while the work is done. */
export function withAllDrawn<Result>(element: HTMLElement, work: () => Result): Result {
  const tell = (isTaken: boolean) => document.dispatchEvent(new CustomEvent(TAKING, { detail: { element, isTaken } }));
  tell(true);
  try {
    return work();
  } finally {
    tell(false);
  }
}

export function useIsPictured(drawing: RefObject<Element | null>): boolean {
  const [isPictured, setIsPictured] = useState(false);
  useEffect(() => {
    const listener = (event: Event) => {
      const { element, isTaken } = (event as CustomEvent<{ element: Element; isTaken: boolean }>).detail;
      // At once: the copy is made right after the event.
      if (element.contains(drawing.current)) flushSync(() => setIsPictured(isTaken));
    };
    document.addEventListener(TAKING, listener);
    return () => document.removeEventListener(TAKING, listener);
  }, [drawing]);
  return isPictured;
}
