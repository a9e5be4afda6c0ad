import { type ComponentProps, type ReactNode, useLayoutEffect, useRef } from 'react';
import { classNames } from '../../../lib/class-names.ts';
import './DiagramSvg.css';

export interface DiagramSvgProps extends Omit<ComponentProps<'svg'>, 'width' | 'height' | 'viewBox' | 'role'> {
  /** Of the view box. On screen the drawing is as wide as its card, up to so many pixels. */
  width: number;
  height: number;
  label: string;
  /** What the mark under the pointer is and, after " · ", what a click does. */
  tip?: string | null | undefined;
  /** The buttons over the drawing, from top to bottom. */
  tools?: ReactNode;
  /** Stands over the drawing too, such as the zoom buttons. */
  over?: ReactNode;
  hasGlow?: boolean;
  /** In a narrow card its texts would be too small: it stays as wide as they need, and scrolls sideways. */
  scrolls?: boolean;
  /** Leaves the column of the buttons free. */
  beside?: boolean;
}

/** A drawn diagram in its frame. */
export function DiagramSvg({
  width,
  height,
  label,
  tip,
  tools,
  over,
  hasGlow,
  scrolls,
  beside,
  children,
  ...svg
}: DiagramSvgProps) {
  const drawing = (
    <svg
      {...svg}
      viewBox={`0 0 ${width} ${height}`}
      role="img"
      aria-label={label}
      style={{ maxWidth: width, ...svg.style }}
    >
      {children}
    </svg>
  );
  return (
    <DiagramFigure
      tip={tip}
      tools={tools}
      over={over}
      data-glow={hasGlow || undefined}
      data-beside={beside || undefined}
    >
      {scrolls ? (
        <div className="vr-diagram-scroll" data-capture-whole>
          {drawing}
        </div>
      ) : (
        drawing
      )}
    </DiagramFigure>
  );
}

/** The frame of a drawing: the buttons over it, and one tip for the mark under the pointer. */
export function DiagramFigure({
  tip,
  tools,
  over,
  children,
  ...figure
}: Pick<DiagramSvgProps, 'tip' | 'tools' | 'over'> &
  Omit<ComponentProps<'figure'>, 'onPointerMoveCapture' | 'onPointerOverCapture'>) {
  const pointer = useRef({ x: 0, y: 0 });
  const tipBox = useRef<HTMLDivElement>(null);
  const follow = ({ clientX: x, clientY: y }: { clientX: number; clientY: number }) => {
    pointer.current = { x, y };
    placeTip(tipBox.current, pointer.current);
  };
  return (
    <figure
      {...figure}
      className={classNames('vr-diagram', figure.className)}
      onPointerMoveCapture={follow}
      onPointerOverCapture={follow} // a mark may come under a pointer that rests
    >
      {children}
      {over}
      {tools && <DiagramTools>{tools}</DiagramTools>}
      <Tip text={tip} pointer={pointer} boxRef={tipBox} />
    </figure>
  );
}

/** The column of buttons in a drawing's upper right corner. */
export function DiagramTools({ children }: { children: ReactNode }) {
  return (
    <div className="vr-diagram-tools" data-capture-hide>
      {children}
    </div>
  );
}

type Place = { x: number; y: number };

function Tip({
  text,
  pointer,
  boxRef,
}: {
  text: string | null | undefined;
  pointer: { current: Place };
  boxRef: { current: HTMLDivElement | null };
}) {
  useLayoutEffect(() => {
    boxRef.current?.togglePopover?.(Boolean(text));
    placeTip(boxRef.current, pointer.current);
  }, [text, pointer, boxRef]);
  const [what, ...does] = (text ?? '').split(' · ');
  return (
    <div ref={boxRef} popover="manual" role="tooltip" className="vr-diagram-tip" data-capture-hide>
      <b>{what}</b>
      {does.length > 0 && <span>{does.join(' · ')}</span>}
    </div>
  );
}

/** Right of and below the pointer, or on the other side where the window ends. */
function placeTip(box: HTMLDivElement | null, { x, y }: Place): void {
  if (!box?.matches(':popover-open')) return;
  const { offsetWidth: width, offsetHeight: height } = box;
  const left = x + 14 + width > innerWidth ? x - 14 - width : x + 14;
  const top = y + 12 + height > innerHeight ? y - 12 - height : y + 12;
  box.style.translate = `${Math.max(0, left)}px ${Math.max(0, top)}px`;
}
