import { isValidElement, type ReactElement } from 'react';
import './LegendMark.css';

export type DiagramLegendEntry = {
  label: string;
  /** A colour or token; an element as mark brings its own. */
  color?: string;
  mark?: 'dot' | 'ring' | 'line' | 'dashed' | ReactElement;
};

export function Mark({ entry: { color, mark = 'dot' } }: { entry: DiagramLegendEntry }) {
  if (isValidElement(mark)) return mark;
  if (mark === 'line' || mark === 'dashed') return <LinkLine color={color} dashed={mark === 'dashed'} />;
  return <span className="vr-legend-mark" data-mark={mark} style={{ color }} />;
}

/** How a link between two records is drawn; the one in question is thicker and has a ring at each end. */
export function LinkLine({
  color,
  dashed = false,
  marked = false,
}: {
  color?: string;
  dashed?: boolean;
  marked?: boolean;
}) {
  return (
    <svg aria-hidden className="vr-link-line" width="16" height="2" style={{ stroke: color }}>
      <path d="M0 1h16" strokeWidth={marked ? 2.6 : 1.8} strokeDasharray={dashed ? '3 2.5' : undefined} />
      {marked && [0, 16].map((x) => <circle key={x} cx={x} cy="1" r="3.4" strokeWidth="1.2" />)}
    </svg>
  );
}
