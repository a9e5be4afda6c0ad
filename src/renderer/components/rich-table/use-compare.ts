import { useMemo, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { RichTableProps, RowSelection } from './props.ts';

export interface Comparing<Row> {
  /** The table has two rows that could be compared. */
  isOffered: boolean;
  isOn: boolean;
  toggle: () => void;
  /** In the order ticked. */
  picked: readonly Row[];
  run: () => void;
  /** The ticks, in place of the table's own selection. */
  selection: RowSelection<Row> | undefined;
}

/** Two rows of a table are ticked, and handed over side by side. */
export function useCompare<Row>({
  compare,
  rows,
  rowKey,
}: Pick<RichTableProps<Row>, 'compare' | 'rows' | 'rowKey'>): Comparing<Row> {
  const { t } = useTranslation();
  const [keys, setKeys] = useState<readonly string[] | null>(null);
  const isOffered = compare !== undefined && rows.length >= 2;
  const picked = useMemo(
    () => (keys ?? []).flatMap((key) => rows.find((row) => rowKey(row) === key) ?? []),
    [keys, rows, rowKey],
  );
  // Rows may leave the table while somebody picks.
  if (keys && !isOffered) setKeys(null);
  else if (keys && picked.length < keys.length) setKeys(picked.map(rowKey));

  const isOn = keys !== null && isOffered;
  const sideOf = (row: Row) => picked.findIndex((pick) => rowKey(pick) === rowKey(row));
  return {
    isOffered,
    isOn,
    picked,
    toggle: () => setKeys(isOn ? null : []),
    run: () => {
      const [first, second] = picked;
      if (!compare || first === undefined || second === undefined) return;
      setKeys(null);
      compare.onCompare(first, second);
    },
    selection: isOn
      ? {
          label: t('ui.richTable.compare.column'),
          hint: t('ui.richTable.compare.rowHint'),
          rowLabel: compare.rowLabel,
          isSelected: (row) => sideOf(row) !== -1,
          disabled: (row) => (picked.length === 2 && sideOf(row) === -1 ? t('ui.richTable.compare.full') : undefined),
          badge: (row) => (['A', 'B'] as const)[sideOf(row)],
          onToggle: (row) => {
            const key = rowKey(row);
            setKeys((before) => {
              const others = (before ?? []).filter((other) => other !== key);
              return others.length === before?.length ? [...others, key] : others;
            });
          },
        }
      : undefined,
  };
}
