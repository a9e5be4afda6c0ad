import { createContext, use, useMemo } from 'react';
import './split.css';

// The parts that the verdicts so far would leave, named by letters. They have no ids until the decision is applied.

const LETTERS = 'ABCDEFGHIJKLMNOPQRSTUVWXYZ';

/** "A" to "Z", then "A2". */
export function partLabel(index: number): string {
  const round = Math.floor(index / LETTERS.length);
  return `${LETTERS[index % LETTERS.length]}${round > 0 ? round + 1 : ''}`;
}

export interface ReviewSplit {
  /** The record ids of each part, the largest first; null outside of a review. */
  parts: readonly (readonly string[])[] | null;
}

const ReviewSplitContext = createContext<ReviewSplit>({ parts: null });

export const ReviewSplitProvider = ReviewSplitContext.Provider;

export function useReviewSplit(): ReviewSplit {
  return use(ReviewSplitContext);
}

/** The records of a diagram that are in one part. */
export interface SplitNodeGroup {
  label: string;
  /** Their positions among the diagram's nodes. */
  indices: number[];
}

export function splitNodeGroups({ parts }: ReviewSplit, nodes: readonly { id: string }[]): SplitNodeGroup[] | null {
  const positions = new Map(nodes.map(({ id }, at) => [id, at]));
  const groups = (parts ?? []).flatMap((recordIds, at) => {
    const indices = recordIds.flatMap((id) => positions.get(id) ?? []);
    return indices.length > 0 ? { label: partLabel(at), indices } : [];
  });
  return groups.length > 0 ? groups : null;
}

export function useSplitNodeGroups(nodes: readonly { id: string }[]): SplitNodeGroup[] | null {
  const split = useReviewSplit();
  return useMemo(() => splitNodeGroups(split, nodes), [split, nodes]);
}

/** The letter of each record's part; empty outside of a review. */
export function useRecordPartLabels(): ReadonlyMap<string, string> {
  const { parts } = useReviewSplit();
  return useMemo(
    () => new Map((parts ?? []).flatMap((recordIds, at) => recordIds.map((id) => [id, partLabel(at)] as const))),
    [parts],
  );
}

/** `on`: it names a part, and isn't just one to choose. */
export function PartBadge({ label, on = true }: { label: string; on?: boolean }) {
  return (
    <span className="vr-part-badge" data-on={on || undefined}>
      {label}
    </span>
  );
}
