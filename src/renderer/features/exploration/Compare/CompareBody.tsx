/*
 * Keeps what the table's filter leaves and hands it to the diagrams as shownRecords, while the
 * table goes on getting all records. The result is stored even while the switch is off, so
 * switching on applies it at once.
 */
import { startTransition, useMemo, useState } from 'react';
import type { Record } from '../../../../shared/record-fields.ts';
import type { SchemaConfig } from '../../../../shared/use-cases.ts';
import type { Both } from '../../../components/dual-rich-table/DualRichTable.tsx';
import { CompareDiagrams } from './CompareDiagrams.tsx';
import { CompareRecordsTable } from './CompareRecordsTable.tsx';
import type { ComparedEntity } from './use-compared-entity.ts';

/** What the program shows of two entities side by side. */
export function CompareBody({
  a,
  b,
  config,
  compareKey,
}: {
  a: ComparedEntity;
  b: ComparedEntity;
  config: SchemaConfig;
  compareKey: string;
}) {
  const [applies, setApplies] = useState(true);
  const [filtered, setFiltered] = useState<Both<readonly Record[]>>();
  // All records stand in while the switch is off or no filter result has come yet. A filter that
  // leaves nothing still gives two empty lists, which count as a result.
  const [leftOfA, leftOfB] = (applies && filtered) || [a.entity.records, b.entity.records];
  const sideA = useMemo(() => ({ ...a, shownRecords: leftOfA }), [a, leftOfA]);
  const sideB = useMemo(() => ({ ...b, shownRecords: leftOfB }), [b, leftOfB]);
  return (
    <>
      <CompareDiagrams sides={[sideA, sideB]} config={config} compareKey={compareKey} />
      <CompareRecordsTable
        sides={[a, b]}
        config={config}
        compareKey={compareKey}
        onFilterChange={(shown) => startTransition(() => setFiltered(shown))}
        applyToDiagrams={applies}
        onApplyToDiagramsChange={setApplies}
      />
    </>
  );
}
