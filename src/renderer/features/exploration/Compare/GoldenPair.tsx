/*
 * Sets two golden records side by side as table lines. For each schema field the display value of
 * both sides is turned into a list of none or one, compared, and made into a line unless both
 * lists are empty. A last line compares the sources that the records of each entity come from. The
 * same source lists also go to the copy button in each column's header, so they are worked out
 * once for both uses.
 */
import { useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import { entitySources } from '../../../../shared/golden-record.ts';
import { getDisplayFieldValue } from '../../../../shared/record-fields.ts';
import { getGoldenRecordFields, type SchemaConfig } from '../../../../shared/use-cases.ts';
import { compareValues } from '../../../../shared/value-compare.ts';
import { CompareSlot } from '../../../components/CompareSlot.tsx';
import {
  type ComparisonColumn,
  type ComparisonLine,
  ComparisonTable,
} from '../../../components/comparison-table/ComparisonTable.tsx';
import { useUsecaseText } from '../../../lib/usecase-text.ts';
import { CopyGoldenJsonButton } from '../../diagrams/Overview/CopyGoldenJsonButton.tsx';
import type { ComparedSide, CompareInput } from './compare-input.ts';

/** Both golden records, field by field, with the words that they share marked. */
export function GoldenPair({ sides: [a, b], config }: CompareInput) {
  const { t } = useTranslation();
  const { fieldLabel } = useUsecaseText(config.id);
  // Read from the records of each entity, not from its golden record, and kept until one of the
  // side objects changes.
  const sources = useMemo(() => [a, b].map(({ entity }) => entitySources(entity.records)), [a, b]);
  const [sourcesA = [], sourcesB = []] = sources;

  // The cells must stay in the order of the columns below: label, A, B.
  const line = (key: string, text: string, valuesA: readonly string[], valuesB: readonly string[]): ComparisonLine => {
    const compared = compareValues(valuesA, valuesB);
    return { key, cells: [{ text }, compared.a, compared.b] };
  };
  const lines = getGoldenRecordFields(config).flatMap((field) => {
    const [valuesA, valuesB] = [a, b].map(({ golden }) => shownValues(golden, config, field.id)) as [
      string[],
      string[],
    ];
    // With '' on side A and 'Rome' on side B the lengths are 0 and 1, so the line stays and A's
    // cell has no value. With '' on both the sum is 0, and flatMap drops the field.
    return valuesA.length + valuesB.length > 0 ? [line(field.id, fieldLabel(field), valuesA, valuesB)] : [];
  });
  if (sourcesA.length + sourcesB.length > 0)
    lines.push(line('sources', t('exploration.compare.golden.sources'), sourcesA, sourcesB));

  const sideColumn = (side: 'A' | 'B', { name, golden }: ComparedSide, from: readonly string[]): ComparisonColumn => ({
    kind: 'values',
    width: '40%',
    header: {
      kind: 'record',
      title: name,
      lead: <CompareSlot side={side} size="small" />,
      action: <CopyGoldenJsonButton golden={golden} config={config} sources={from} />,
    },
  });
  return (
    <ComparisonTable
      columns={[
        { kind: 'label', width: '20%', header: { kind: 'text', label: t('exploration.compare.golden.colField') } },
        sideColumn('A', a, sourcesA),
        sideColumn('B', b, sourcesB),
      ]}
      lines={lines}
    />
  );
}

/**
 * An empty value becomes an empty list, not a list with an empty string in it, because the caller
 * decides by length whether a field gets a line.
 */
function shownValues(golden: ComparedSide['golden'], config: SchemaConfig, fieldId: string): string[] {
  const value = getDisplayFieldValue(golden, config, fieldId);
  return value === '' ? [] : [value];
}
