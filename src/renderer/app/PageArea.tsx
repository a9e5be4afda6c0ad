import { useRouter } from '@tanstack/react-router';
import { type ReactNode, useEffect, useRef } from 'react';
import { keepFocus } from '../lib/keep-focus.ts';
import { ignoreSecondPress } from '../lib/second-press.ts';

/** Holds the routed page. Whenever one opens, the keys are its own: they scroll it, and Tab begins in it. */
export function PageArea({ children }: { children: ReactNode }) {
  const router = useRouter();
  const area = useRef<HTMLElement>(null);
  useEffect(
    () =>
      router.subscribe('onRendered', () => {
        const page = area.current;
        const focused = document.activeElement;
        if (!page || (focused !== page && page.contains(focused))) return;
        // A tab of the workspace scrolls by itself.
        const panel = page.querySelector<HTMLElement>('[role="tabpanel"]:not([hidden])');
        (panel ?? page).focus({ preventScroll: true });
      }),
    [router],
  );
  useEffect(keepFocus, []);
  useEffect(ignoreSecondPress, []);
  return (
    <main ref={area} className="vr-page-area" tabIndex={-1}>
      {children}
    </main>
  );
}
