/*
 * Frames a diagram with a title row, optional controls and a footer bar, and can let the user
 * change its height. The diagram and the card talk through context: the card passes down the
 * wanted height and a ref callback, and the diagram hands back the element it draws in. The footer
 * travels the same way, as a DiagramFooter anywhere inside is moved into the bar at the card's
 * lower edge. The height itself lives in the store behind useStoredDiagramHeight, not in the card.
 */
import { type ReactNode, type Ref, useCallback, useImperativeHandle, useMemo, useRef, useState } from 'react';
import { clamp } from '../../../shared/clamp.ts';
import { CardTitleRow } from '../Card.tsx';
import { ChartExportActions } from '../chart-card/ChartExportActions.tsx';
import { ChartViewPicker } from '../chart-card/ChartViewPicker.tsx';
import { InCardProvider } from '../in-card.ts';
import type { DiagramViewItem } from '../menu/ChoiceMenu.tsx';
import './DiagramCard.css';
import { DiagramFooter, type DiagramFooterProps, DiagramFooterSlotProvider } from './DiagramFooter.tsx';
import { DiagramHeightProvider } from './diagram-height.ts';
import { useStoredDiagramHeight } from './diagram-heights.ts';
import { HeightGrip } from './HeightGrip.tsx';

const MIN_HEIGHT = 240;
const MAX_HEIGHT = 1200;

/**
 * Everything is optional: without resize there is no grip, and the diagram gets null for its
 * height context.
 */
export type DiagramCardProps = {
  title?: string;
  description?: string;
  /** The place that the card is on, as usage events name it. */
  surface?: string;
  /** The ways to draw the same thing. */
  views?: { items: DiagramViewItem[]; value: string; onChange: (id: string) => void; headLabel?: string };
  /** Offers the card as a picture, under a name with both. */
  export?: { filenamePrefix: string; mode: string };
  /** Stand after the view picker. Pictures leave them out. */
  controls?: ReactNode;
  footer?: DiagramFooterProps;
  /** Lets the user change the diagram's height, which is kept under this id. `height`: as long as they haven't. */
  resize?: { id: string; minHeight?: number; maxHeight?: number; height?: number | undefined };
  children?: ReactNode;
  ref?: Ref<HTMLElement>;
};

/** The frame of every diagram. The diagram itself draws neither frame nor title nor footer. */
export function DiagramCard({
  title = '',
  description,
  surface,
  views,
  export: exported,
  controls,
  footer,
  resize,
  children,
  ref,
}: DiagramCardProps) {
  const card = useRef<HTMLElement>(null);
  // Gives the parent the section element while the card keeps its own ref, which the picture
  // export reads when it is used.
  useImperativeHandle(ref, () => card.current!, []);
  // State and not a ref: the bar's element exists only after the first commit, and setting it must
  // render the card again so that footers can move there.
  const [slot, setSlot] = useState<HTMLElement | null>(null);
  // The wrapper object tells a footer that it is in a card even while the slot is still null. It
  // is memoised so that consumers don't render again for an equal value.
  const footerSlot = useMemo(() => ({ slot }), [slot]);

  const min = resize?.minHeight ?? MIN_HEIGHT;
  // A caller's minimum above the maximum wins: with minHeight 1300 and the default maximum, both
  // limits are 1300.
  const max = Math.max(min, resize?.maxHeight ?? MAX_HEIGHT);
  const [stored, setHeight] = useStoredDiagramHeight(resize?.id);
  // The user's height goes before the caller's. Once it is reset to null, the caller's applies
  // again.
  const wanted = stored ?? resize?.height;
  // Clamped when read, so a stored 1500 is drawn at 1200 under the default limits while the store
  // keeps 1500. Null leaves the diagram its own height.
  const height = wanted === undefined ? null : clamp(Math.round(wanted), min, max);
  // A ref is enough here, as the element is read only when the grip asks for the drawn height, not
  // while rendering.
  const drawing = useRef<Element>(null);
  // Must keep its identity: React detaches and attaches a ref callback again whenever it changes.
  const target = useCallback((element: Element | null) => {
    drawing.current = element;
  }, []);
  // Reduced to a boolean because callers may pass a new resize object on every render, which would
  // defeat the memo below.
  const isResizable = resize !== undefined;
  const diagramHeight = useMemo(() => (isResizable ? { height, target } : null), [isResizable, height, target]);

  const hasControls = exported || views || controls;
  return (
    <section ref={card} className="vr-diagram-card">
      <CardTitleRow
        title={title}
        description={description}
        controls={
          hasControls && (
            <>
              {exported && <ChartExportActions {...exported} surface={surface} getCaptureTarget={() => card.current} />}
              {views && <ChartViewPicker {...views} surface={surface} />}
              {controls && (
                <div className="vr-card-controls" data-capture-hide>
                  {controls}
                </div>
              )}
            </>
          )
        }
      />
      <DiagramFooterSlotProvider value={footerSlot}>
        <DiagramHeightProvider value={diagramHeight}>
          <InCardProvider value={true}>
            <div className="vr-diagram-card-content">{children}</div>
          </InCardProvider>
        </DiagramHeightProvider>
        {footer && <DiagramFooter {...footer} />}
      </DiagramFooterSlotProvider>
      {resize && (
        <HeightGrip
          height={height}
          min={min}
          max={max}
          startHeight={() => drawing.current?.getBoundingClientRect().height ?? 0}
          onChange={setHeight}
        />
      )}
      <div ref={setSlot} className="vr-diagram-card-footer" />
    </section>
  );
}
