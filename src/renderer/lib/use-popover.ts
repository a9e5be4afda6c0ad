import { type ToggleEvent, useCallback, useId, useRef, useState } from 'react';

/**
 * A panel in the browser's top layer, which no clipping box cuts off, and the button that opens it. The browser
 * closes it on Escape and on a press anywhere else, one level at a time, and gives the focus back. `onOpened` may move
 * the focus into the panel.
 */
export function usePopover(onOpened?: (panel: HTMLElement, byKeyboard: boolean) => void) {
  const id = useId();
  const panelRef = useRef<HTMLDivElement>(null);
  const [isOpen, setIsOpen] = useState(false);
  const close = useCallback(() => panelRef.current?.hidePopover(), []);
  return {
    /** From just before the panel shows until after it has gone: only then does it need content. */
    isOpen,
    close,
    panelRef,
    trigger: {
      id: triggerIdOf(id),
      popoverTarget: id,
      'aria-haspopup': 'menu',
      'aria-expanded': isOpen,
    } as const,
    panel: {
      id,
      ref: panelRef,
      popover: 'auto',
      onBeforeToggle: (event: ToggleEvent<HTMLElement>) => {
        if (isOwnEvent(event) && event.newState === 'open') setIsOpen(true);
      },
      onToggle: (event: ToggleEvent<HTMLElement>) => {
        if (!isOwnEvent(event)) return;
        setIsOpen(event.newState === 'open');
        if (event.newState === 'open') onOpened?.(event.currentTarget, wasOpenedByKey(event.currentTarget));
      },
    } as const,
  };
}

/** React has a panel hear the toggling of those inside it too. */
export function isOwnEvent(event: ToggleEvent<HTMLElement>): boolean {
  return event.target === event.currentTarget;
}

function triggerIdOf(panelId: string): string {
  return `${panelId}trigger`;
}

/** The button that opens this panel. */
export function triggerOf(panel: HTMLElement): HTMLElement | null {
  return document.getElementById(triggerIdOf(panel.id));
}

function wasOpenedByKey(panel: HTMLElement): boolean {
  return triggerOf(panel)?.matches(':focus-visible') ?? false;
}
