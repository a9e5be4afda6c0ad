import { useCallback, useEffect, useLayoutEffect, useRef, useState } from 'react';

/**
 * How much of a row fits its width. The widths come from the children of `copyRef`, a hidden copy of the whole row,
 * so that what is shown never changes what is measured. `signature` names what the widths depend on.
 */
export function useFittingRow<Fit>(signature: string, fitRow: (available: number, widths: number[]) => Fit) {
  const rowRef = useRef<HTMLDivElement>(null);
  const copyRef = useRef<HTMLDivElement>(null);
  const [fit, setFit] = useState<Fit>();

  const measure = useCallback(() => {
    const row = rowRef.current;
    const copy = copyRef.current;
    if (!row || !copy) return;
    const widths = Array.from(copy.children, (part) => part.getBoundingClientRect().width);
    const next = fitRow(row.getBoundingClientRect().width, widths);
    setFit((before) => (JSON.stringify(before) === JSON.stringify(next) ? before : next));
  }, [fitRow]);

  // biome-ignore lint/correctness/useExhaustiveDependencies: another signature means other widths
  useLayoutEffect(measure, [measure, signature]);
  useEffect(() => {
    const sizes = new ResizeObserver(measure);
    sizes.observe(rowRef.current!);
    sizes.observe(copyRef.current!); // its texts grow or shrink when their typeface has loaded
    return () => sizes.disconnect();
  }, [measure]);
  return { rowRef, copyRef, fit };
}
