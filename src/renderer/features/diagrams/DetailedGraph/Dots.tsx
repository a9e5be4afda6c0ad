/*
 * Draws records as circles merged into one path for each pair of colour and clique membership, in
 * place of one element for each record. A node indexes positions, radii, colours and groups alike;
 * a negative group means no clique.
 */
import { memo } from 'react';
import type { FittedLayout } from './fit.ts';

export interface DotsProps {
  layout: FittedLayout;
  colors: readonly string[];
  /** All of them without it. */
  nodes?: Iterable<number> | undefined;
}

/** Records as dots: one path for each colour, which also thousands of them draw at once. */
export const Dots = memo(function Dots({ layout: { positions, radii, groupOf }, colors, nodes }: DotsProps) {
  const paths = new Map<string, { color: string; inClique: boolean; d: string }>();
  for (const node of nodes ?? positions.keys()) {
    const color = colors[node]!;
    const inClique = groupOf[node]! >= 0;
    const key = `${color} ${inClique}`;
    const path = paths.get(key) ?? { color, inClique, d: '' };
    const { x, y } = positions[node]!;
    const r = radii[node]!;
    // Two half circles make the dot: with r 3 at x 10 it starts at 7, goes 6 right and 6 back.
    const arc = `a${r.toFixed(2)} ${r.toFixed(2)} 0 0 1`;
    path.d += `M${(x - r).toFixed(2)} ${y.toFixed(2)}${arc} ${(2 * r).toFixed(2)} 0${arc} ${(-2 * r).toFixed(2)} 0`;
    paths.set(key, path);
  }
  return Array.from(paths, ([key, { color, inClique, d }]) => (
    <path key={key} d={d} fill={color} data-in-clique={inClique || undefined} />
  ));
});
