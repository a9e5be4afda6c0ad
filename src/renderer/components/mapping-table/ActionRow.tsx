/*
 * Draws a footer with a summary, optional switches and buttons, and marks it when they don't fit
 * on one line. The fit is measured from the DOM after each render and again when an observed
 * element changes size, and the result is kept as state that sets data-two-lines.
 */
import { type ReactNode, useEffect, useEffectEvent, useLayoutEffect, useRef, useState } from 'react';

export interface MappingTableActionRow {
  summary: string;
  /** Switches of the caller. */
  options?: ReactNode;
  /** Its buttons. */
  controls: ReactNode;
}

const PART_GAP = 12;
const OPTION_GAP = 8;

/** What comes next, under the table. Where the parts don't fit beside each other, the options get a line of their own. */
export function ActionRow({ summary, options, controls }: MappingTableActionRow) {
  const row = useRef<HTMLElement>(null);
  const [hasTwoLines, setHasTwoLines] = useState(false);
  const measure = () => {
    if (row.current) setHasTwoLines(!fitsOneLine(row.current));
  };
  // Has no dependency list on purpose of the contents: new text or options can change the fit in
  // any render. An unchanged result sets the same boolean, so this doesn't loop.
  useLayoutEffect(measure);
  const measureAgain = useEffectEvent(measure);
  useEffect(() => {
    const sizes = new ResizeObserver(() => measureAgain());
    const [, optionsBox, controlsBox] = row.current!.children;
    for (const element of [row.current!, ...optionsBox!.children, controlsBox!]) sizes.observe(element);
    return () => sizes.disconnect();
  }, []);
  return (
    <footer ref={row} className="vr-mapping-actions" data-two-lines={hasTwoLines || undefined}>
      <p className="vr-cut" title={summary}>
        {summary}
      </p>
      <div className="vr-mapping-options" style={{ gap: OPTION_GAP }}>
        {options}
      </div>
      <div className="vr-mapping-controls">{controls}</div>
    </footer>
  );
}

function fitsOneLine(row: HTMLElement): boolean {
  const { paddingLeft, paddingRight } = getComputedStyle(row);
  const room = row.clientWidth - Number.parseFloat(paddingLeft) - Number.parseFloat(paddingRight);
  const [summary, options, controls] = row.children as HTMLCollectionOf<HTMLElement>;
  const widths = Array.from(options!.children, (option) => (option as HTMLElement).offsetWidth);
  // Starting at minus one gap leaves gaps only between options: 60 and 40 give 108.
  const optionsWidth = widths.reduce((sum, width) => sum + width + OPTION_GAP, -OPTION_GAP);
  // A cut text still tells its whole width.
  const needed = summary!.scrollWidth + PART_GAP + controls!.offsetWidth;
  // A row without width, such as a hidden one, counts as fitting.
  return room <= 0 || needed + (widths.length > 0 ? optionsWidth + PART_GAP : 0) <= room;
}
