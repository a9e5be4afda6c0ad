import type { ComponentProps } from 'react';
import './DiagramText.css';

export interface DiagramTextProps extends ComponentProps<'text'> {
  /** On screen, in px. */
  size?: number;
  /**
   * `figure` for numbers and ids, `caption` for small headings in capitals, `note` for what explains, `message`
   * for what stands in place of a drawing.
   */
  look?: 'figure' | 'code' | 'caption' | 'note' | 'message';
  /** Has just the room it needs, so it always shrinks with the drawing. */
  isTight?: boolean;
  /** Stays readable over links. */
  hasHalo?: boolean;
}

/** A text of a diagram. */
export function DiagramText({ size = 12, look, isTight, hasHalo, style, ...text }: DiagramTextProps) {
  return (
    <text
      {...text}
      data-look={look}
      data-tight={isTight || undefined}
      data-halo={hasHalo || undefined}
      style={{ ...style, fontSize: isTight ? size : `calc(${size} * var(--vr-px))` }}
    />
  );
}
