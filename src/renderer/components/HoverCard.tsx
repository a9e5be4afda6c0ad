/*
 * Shows extra content in a native popover after the pointer or the focus has rested on the anchor.
 * The handlers only set timers and call the popover's own methods; `isOpen` follows the toggle
 * events that come back from it. The content is therefore mounted just while the card is open,
 * starting with the event before it shows.
 */
import { type ReactNode, useEffect, useId, useRef, useState } from 'react';
import { classNames } from '../lib/class-names.ts';
import { usePlacement } from '../lib/use-placement.ts';
import { isOwnEvent } from '../lib/use-popover.ts';
import './HoverCard.css';
import './menu/popup.css';

const OPEN_DELAY_MS = 250;
/**
 * Time for the pointer to cross from the anchor to an interactive card.
 */
const CLOSE_DELAY_MS = 120;

export type HoverCardProps = {
  /** Without it only the children are drawn. */
  content?: ReactNode;
  children: ReactNode;
  width?: number;
  /** Whether the pointer may go into the card, to follow a link or to select text. */
  interactive?: boolean;
  anchorClassName?: string;
};

export function HoverCard({ content, children, width = 320, interactive = false, anchorClassName }: HoverCardProps) {
  const id = useId();
  const card = useRef<HTMLDivElement>(null);
  // Shared by opening and closing, so that starting one cancels the other.
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);
  const [isOpen, setIsOpen] = useState(false);
  usePlacement(card, isOpen, anchorOf, 'left');
  // An unmounted card must not be opened by a timer that is left over.
  useEffect(() => () => clearTimeout(timer.current), []);
  // Comes after the hooks, whose order has to stay the same when content appears or goes.
  if (!content) return children;

  const openSoon = () => {
    clearTimeout(timer.current);
    timer.current = setTimeout(() => card.current?.showPopover(), OPEN_DELAY_MS);
  };
  const close = () => {
    clearTimeout(timer.current);
    // The card lies inside the anchor's element, so entering it counts as entering the anchor and
    // cancels this timer.
    if (interactive) timer.current = setTimeout(() => card.current?.hidePopover(), CLOSE_DELAY_MS);
    else card.current?.hidePopover();
  };
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: the card only adds to what the anchor itself says
    <span
      className={classNames('vr-hover-anchor', anchorClassName)}
      aria-describedby={isOpen ? id : undefined}
      onPointerEnter={openSoon}
      onPointerLeave={close}
      onFocus={openSoon}
      onBlur={close}
    >
      {children}
      <div
        id={id}
        ref={card}
        role="tooltip"
        popover="hint"
        className="vr-popup vr-hover-card"
        data-interactive={interactive || undefined}
        style={{ width }}
        onBeforeToggle={(event) => isOwnEvent(event) && event.newState === 'open' && setIsOpen(true)}
        onToggle={(event) => isOwnEvent(event) && setIsOpen(event.newState === 'open')}
      >
        {isOpen && content}
      </div>
    </span>
  );
}

/**
 * The card is a direct child of the anchor's span.
 */
function anchorOf(card: HTMLElement): Element | null {
  return card.parentElement;
}
