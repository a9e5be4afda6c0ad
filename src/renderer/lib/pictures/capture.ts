import './capture.css';
import { buildAttributionBlock } from './capture-attribution.ts';
import { copyOnScreen } from './capture-copy.ts';
import { drawPicture } from './capture-picture.ts';
import { withAllDrawn } from './whole-picture.ts';

/** What a picture of a diagram leaves out: its controls, which carry this attribute, and their popups. */
const HIDDEN = '[data-capture-hide], .vr-popup';

/** Frames that scroll on the page. Pictures show all of their width, and with the value "height" all of their height, too. */
const WHOLE = '[data-capture-whole]';

/** A diagram card to share: whole, without its controls, and with a line that tells where it comes from. */
export async function captureNodePng(card: HTMLElement): Promise<Blob | null> {
  const cardWidth = Math.ceil(card.getBoundingClientRect().width);
  const copy = withAllDrawn(card, () => copyOnScreen(card));
  for (const control of copy.querySelectorAll(HIDDEN)) control.remove();
  copy.classList.add('vr-shared-picture');
  Object.assign(copy.style, { width: `${cardWidth}px`, border: 'none', borderRadius: '0' });
  copy.append(await buildAttributionBlock());

  // Out of sight the copy takes its full height, also when the card is scrolled away or higher than the window.
  const holder = document.createElement('div');
  holder.inert = true;
  holder.ariaHidden = 'true';
  holder.style.cssText = 'position: fixed; top: 0; left: -100000px; pointer-events: none';
  holder.append(copy);
  document.body.append(holder);
  const hidden = Array.from(copy.querySelectorAll<HTMLElement>(WHOLE), (frame) => {
    frame.style.maxHeight = frame.dataset.captureWhole === 'height' ? 'none' : `${frame.offsetHeight}px`;
    return frame.scrollWidth - frame.clientWidth;
  });
  const width = cardWidth + Math.max(0, ...hidden);
  copy.style.width = `${width}px`;
  const height = Math.ceil(copy.getBoundingClientRect().height);
  try {
    return await drawPicture(copy, document.body, { width, height });
  } finally {
    holder.remove();
  }
}

/** A part of the page as it stands there, with its controls; all that it scrolls to, or only what is in view. */
export async function captureRegionPng(
  region: HTMLElement,
  { fullScroll = true }: { fullScroll?: boolean } = {},
): Promise<Blob | null> {
  const width = region.clientWidth;
  const height = fullScroll ? Math.max(region.clientHeight, region.scrollHeight) : region.clientHeight;
  const copy = copyOnScreen(region);
  // The window places them, not the page.
  if (fullScroll) for (const popup of copy.querySelectorAll('.vr-popup, [role="tooltip"]')) popup.remove();
  Object.assign(copy.style, { width: `${width}px`, height: `${height}px`, maxHeight: 'none', margin: '0' });
  // The browser tries a scroll bar first, keeps it where lines break only beside one, and cuts off what is lower then.
  copy.style.overflow = 'hidden';
  return drawPicture(copy, region.parentElement!, { width, height }, resolveBackgroundColor(region));
}

/** The colour behind an element: that of the first element around it which has one. */
export function resolveBackgroundColor(element: Element): string {
  for (let at: Element | null = element; at; at = at.parentElement) {
    const { backgroundColor } = getComputedStyle(at);
    if (backgroundColor && backgroundColor !== 'transparent' && !backgroundColor.startsWith('rgba(0, 0, 0, 0)')) {
      return backgroundColor;
    }
  }
  return '#ffffff';
}
