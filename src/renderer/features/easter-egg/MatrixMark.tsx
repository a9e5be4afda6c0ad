/*
 * Draws a three-by-three grid of squares whose opacities change every second, going round a fixed
 * list of patterns. The grid is symmetric, so a pattern needs just three numbers, and the diagonal
 * stays fully opaque.
 */
import { useEffect, useState } from 'react';
import './MatrixMark.css';

const CELL = 7;
/**
 * Three cells of 7 and two gaps of 1: 3 * 7 + 2 = 23.
 */
const SPAN = 23;
const STEP_MS = 1000;
const PLACES = [0, 1, 2];

/** The opacities of the pairs (0, 1), (0, 2) and (1, 2). */
const PATTERNS = [
  [0.7, 0.2, 0.45],
  [0.25, 0.55, 0.75],
  [0.5, 0.75, 0.2],
  [0.35, 0.3, 0.6],
] as const;

/** A small match matrix in place of the brand's mark: something hides behind the logo. */
export function MatrixMark({ size = 20 }: { size?: number }) {
  const [step, setStep] = useState(0);
  // Read once on mount; with reduced motion no timer is started and the first pattern stays.
  const [isStill] = useState(() => matchMedia('(prefers-reduced-motion: reduce)').matches);
  useEffect(() => {
    if (isStill) return;
    const timer = setInterval(() => setStep((before) => (before + 1) % PATTERNS.length), STEP_MS);
    return () => clearInterval(timer);
  }, [isStill]);

  const pattern = PATTERNS[step]!;
  return (
    <svg
      className="vr-matrix-mark"
      width={size}
      height={size}
      viewBox={`0 0 ${SPAN} ${SPAN}`}
      data-matrix-mark=""
      aria-hidden="true"
    >
      {PLACES.flatMap((row) =>
        PLACES.map((column) => (
          <rect
            key={`${row}${column}`}
            x={column * (CELL + 1)}
            y={row * (CELL + 1)}
            width={CELL}
            height={CELL}
            rx={1}
            fillOpacity={row === column ? 1 : pattern[row + column - 1]}
          />
        )),
      )}
    </svg>
  );
}
