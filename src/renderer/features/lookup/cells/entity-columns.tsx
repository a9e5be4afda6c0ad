/*
 * Builds the columns of entity tables from two halves: the declared keys with their headings, and
 * contents that say how a row is read and drawn. The content functions take readers for a row, so
 * they work with any row type. `entityTableColumns` joins both halves by key. In a content,
 * `getValue` gives the plain text of a cell, and `cell`, where there is one, draws it.
 */
import type { TFunction } from 'i18next';
import type { EntityTableColumn } from '../../../../shared/entity-table-columns.ts';
import type { CoherenceTier, FingerprintModel } from '../../../../shared/fingerprint.ts';
import type { SchemaConfig } from '../../../../shared/use-cases.ts';
import type { RichTableColumn, RowTone } from '../../../components/rich-table/column.ts';
import type { BasisEntry } from './attribute-basis.ts';
import { CoherenceMeter } from './CoherenceMeter.tsx';
import { CompositionBar } from './CompositionBar.tsx';
import { COHERENCE_RANK } from './coherence.ts';
import type { CompositionSegment } from './composition.ts';
import { EqualAttributes } from './EqualAttributes.tsx';
import { MiniFingerprint } from './MiniFingerprint.tsx';
import { ScoreBar } from './ScoreBar.tsx';

// The columns that tables of entities share. Where a table differs, it spreads a content and says what is different.

/** In px: the fingerprint is the tallest cell. */
export const ENTITY_ROW_HEIGHT = 62;

/** A column without its key and heading. */
export type ColumnContent<Row> = Omit<RichTableColumn<Row>, 'id' | 'label'>;

/** Gives the declared columns of a table their headings, and what each shows. */
export function entityTableColumns<Row>(
  declared: readonly EntityTableColumn[],
  contents: Readonly<Record<string, ColumnContent<Row>>>,
  t: TFunction,
): RichTableColumn<Row>[] {
  // The declaration sets the order and the choice of columns. A declared key without content is
  // left out, and a content whose key isn't declared is never looked up.
  return declared.flatMap(({ key, textKey }) => {
    const content = contents[key];
    return content ? [{ id: key, label: t(textKey), ...content }] : [];
  });
}

/** The name over the id. */
export function entityContent<Row>(
  read: (row: Row) => { id: string; name: string; tone?: RowTone | undefined },
): ColumnContent<Row> {
  return {
    kind: 'string',
    width: 280,
    display: 'identity',
    getValue: (row) => read(row).name,
    identity(row) {
      const { id, name, tone } = read(row);
      // Without a tone `lead` is undefined, so the row gets no rail.
      return { name, isEntity: true, secondary: id, lead: tone && { kind: 'rail', tone } };
    },
  };
}

export function countContent<Row>(countOf: (row: Row) => number | undefined, width = 120): ColumnContent<Row> {
  // An unknown count becomes an empty text, while a count of 0 stays "0".
  return { kind: 'int', width, display: 'number', getValue: (row) => String(countOf(row) ?? '') };
}

/** Without a tier, the entity isn't read yet. */
export function coherenceContent<Row>(tierOf: (row: Row) => CoherenceTier | undefined): ColumnContent<Row> {
  return {
    kind: 'int',
    width: 134,
    // The rank stands in for the word, so that tiers compare as weak 1, moderate 2, strong 3 and
    // not by the alphabet.
    getValue(row) {
      const tier = tierOf(row);
      return tier ? String(COHERENCE_RANK[tier]) : '';
    },
    cell(row) {
      const tier = tierOf(row);
      return tier ? <CoherenceMeter tier={tier} /> : '—';
    },
  };
}

export function fingerprintContent<Row>(
  read: (row: Row) => { model: FingerprintModel; tier: CoherenceTier } | undefined,
  useCaseId: SchemaConfig['id'],
): ColumnContent<Row> {
  return {
    kind: 'string',
    width: 168,
    sortable: false,
    // A radar has no single value to compare or write out, so the text is empty and sorting is
    // off.
    getValue: () => '',
    cell(row) {
      const fingerprint = read(row);
      return fingerprint ? <MiniFingerprint {...fingerprint} useCaseId={useCaseId} /> : '—';
    },
  };
}

export function compositionContent<Row>(segmentsOf: (row: Row) => readonly CompositionSegment[]): ColumnContent<Row> {
  return {
    kind: 'string',
    width: 152,
    sortable: false,
    // Lists the letters of all segments, even those that the bar sums up under `OTHER`.
    getValue: (row) =>
      segmentsOf(row)
        .map(({ letter }) => letter)
        .join(' '),
    cell(row) {
      const segments = segmentsOf(row);
      // Checked here because the bar has no case of its own for an empty list: it would draw no
      // parts and write a total of 0.
      return segments.length > 0 ? <CompositionBar segments={segments} /> : '—';
    },
  };
}

export function scoreContent<Row>(scoreOf: (row: Row) => number | null | undefined): ColumnContent<Row> {
  return {
    kind: 'float',
    width: 150,
    decimals: 2,
    // `??` keeps a score of 0 as "0"; only null and undefined become empty, the same two for which
    // `ScoreBar` shows a dash.
    getValue: (row) => String(scoreOf(row) ?? ''),
    cell: (row) => <ScoreBar score={scoreOf(row)} />,
  };
}

export function equalAttributesContent<Row>(
  basis: readonly BasisEntry[],
  sharedOf: (row: Row) => ReadonlySet<string>,
  summaryKey?: string,
): ColumnContent<Row> {
  return {
    kind: 'int',
    width: 248,
    // Counts the whole set, while the summary on the chips counts only ids found in `basis`. The
    // two agree as long as `sharedOf` gives no id outside `basis`.
    getValue: (row) => String(sharedOf(row).size),
    cell: (row) => <EqualAttributes basis={basis} shared={sharedOf(row)} summaryKey={summaryKey} />,
  };
}
