import type { ReactNode } from 'react';
import { type ComparedValue, tokens } from '../../../shared/value-compare.ts';
import { RecordHeader, type RecordHeaderProps } from '../record-header/RecordHeader.tsx';
import './ComparisonTable.css';
import { isConflict } from './conflict.ts';

export type MatchedValue = ComparedValue;

export type ComparisonHeader =
  { kind: 'text'; label: string } | { kind: 'node'; content: ReactNode } | ({ kind: 'record' } & RecordHeaderProps);

export type ComparisonColumn = {
  /** Captions of the lines, or the values of one side. */
  kind: 'label' | 'values';
  header: ComparisonHeader;
  /** A CSS length: the columns never follow their content. */
  width: string;
};

export type ComparisonLabel = { text: string; title?: string };

export type ComparisonLine = {
  key: string;
  /** In the order of the columns. */
  cells: (ComparisonLabel | MatchedValue[] | undefined)[];
};

export function ComparisonTable({ columns, lines }: { columns: ComparisonColumn[]; lines: ComparisonLine[] }) {
  return (
    <table className="vr-comparison-table">
      <thead>
        <tr>
          {columns.map((column, index) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: a column is its place
            <th key={index} style={{ width: column.width }}>
              <HeaderContent header={column.header} />
            </th>
          ))}
        </tr>
      </thead>
      <tbody>
        {lines.map((line) => (
          <LineRow key={line.key} columns={columns} line={line} />
        ))}
      </tbody>
    </table>
  );
}

function HeaderContent({ header }: { header: ComparisonHeader }) {
  switch (header.kind) {
    case 'text':
      return header.label;
    case 'node':
      return header.content;
    case 'record':
      return <RecordHeader title={header.title} id={header.id} lead={header.lead} action={header.action} />;
  }
}

function LineRow({ columns, line }: { columns: ComparisonColumn[]; line: ComparisonLine }) {
  const valuesAt = (index: number) => {
    const cell = line.cells[index];
    return Array.isArray(cell) ? cell : [];
  };
  const sides = columns.flatMap(({ kind }, index) => (kind === 'values' ? [valuesAt(index)] : []));
  return (
    <tr data-conflict={isConflict(sides) || undefined}>
      {columns.map(({ kind }, index) => {
        const cell = line.cells[index];
        // biome-ignore-start lint/suspicious/noArrayIndexKey: a cell is its column
        if (kind === 'values') return <ValuesCell key={index} values={valuesAt(index)} />;
        return <LabelCell key={index} label={Array.isArray(cell) ? undefined : cell} />;
        // biome-ignore-end lint/suspicious/noArrayIndexKey: a cell is its column
      })}
    </tr>
  );
}

function LabelCell({ label }: { label?: ComparisonLabel }) {
  return (
    <td className="vr-comparison-label" title={label?.title}>
      {label?.text || '—'}
    </td>
  );
}

function ValuesCell({ values }: { values: MatchedValue[] }) {
  if (values.length === 0) return <td className="vr-comparison-null">null</td>;
  return (
    <td>
      {values.map((value, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: a side may hold the same value twice
        <div key={index}>
          <Marked value={value} />
        </div>
      ))}
    </td>
  );
}

/** Words with their accents, and what stands between them. */
const RUNS = /[\p{L}\p{M}\p{N}]+|[^\p{L}\p{M}\p{N}]+/gu;

export function Marked({ value: { text, matched } }: { value: MatchedValue }) {
  if (matched.length === 0) return text;
  return (text.match(RUNS) ?? []).map((run, index) => {
    const [token] = tokens(run);
    // biome-ignore lint/suspicious/noArrayIndexKey: a run is its place in the text
    return token && matched.includes(token) ? <mark key={index}>{run}</mark> : run;
  });
}
