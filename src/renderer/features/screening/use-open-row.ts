import { useEffect, useEffectEvent, useState } from 'react';
import type { BatchSearchRow } from '../../../shared/batch-search.ts';

interface LoadedRows {
  rows: readonly BatchSearchRow[];
  /** Loaded or not. */
  total: number;
  isLoadingMore: boolean;
  onLoadMore: () => void;
}

/** The row that the dialog shows, and the way to its neighbours: past the last loaded row, more are asked for. */
export function useOpenRow({ rows, total, isLoadingMore, onLoadMore }: LoadedRows) {
  const [openRow, setOpenRow] = useState<number | null>(null);
  const [waitsForNext, setWaitsForNext] = useState(false);
  const [wasOpened, setWasOpened] = useState(false);
  const at = openRow === null ? -1 : rows.findIndex(({ row }) => row === openRow);

  const show = ({ row }: BatchSearchRow) => {
    setWasOpened(true);
    setOpenRow(row);
    setWaitsForNext(false);
  };
  const showNextWhenThere = useEffectEvent(() => {
    const next = rows[at + 1];
    if (waitsForNext && at >= 0 && next) show(next);
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: when rows have arrived
  useEffect(() => showNextWhenThere(), [rows]);

  return {
    row: rows[at],
    /** Counted from 1. */
    place: at + 1,
    /** The dialog stays once it was needed, so that it can fade out. */
    wasOpened,
    show,
    previous: () => {
      const before = rows[at - 1];
      if (before) show(before);
    },
    next: () => {
      const next = rows[at + 1];
      if (next) show(next);
      else if (rows.length < total) {
        setWaitsForNext(true);
        if (!isLoadingMore) onLoadMore();
      }
    },
    close: () => {
      setOpenRow(null);
      setWaitsForNext(false);
    },
  };
}
