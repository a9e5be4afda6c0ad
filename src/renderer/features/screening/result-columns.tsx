/*
 * Turns the columns of a run into table columns and keeps two forms of each value apart: the plain
 * text that filters go by, often a code, and what the user reads. cellText gives the first and
 * valueLabel words it, while normalizeChip goes the other way, from typed words to codes. ruleText
 * is the shared wording of a rule, so a label that the user copies into a filter is understood
 * again.
 */
import type { TFunction } from 'i18next';
import type { ReactNode } from 'react';
import type { BatchSearchHit, BatchSearchRow } from '../../../shared/batch-search.ts';
import { type BatchSearchColumn, INPUT_PREFIX } from '../../../shared/batch-search-table.ts';
import type { ColumnProfile, FilterChip } from '../../../shared/column-profile.ts';
import type { RichTableColumn } from '../../components/rich-table/column.ts';
import { ScoreBar } from '../lookup/cells/ScoreBar.tsx';
import { HitsCell } from './HitsCell.tsx';
import { RulesCount } from './RulesCount.tsx';
import { StatusCell } from './StatusCell.tsx';
import { changeFromText, isNamed, isRowStatus, statusFromText, statusLabel } from './vocabulary.ts';

/** How a run calls its rules. */
export interface RuleNames {
  /** "R1" for the rule that fired on the most rows. */
  codes: ReadonlyMap<string, string>;
  descriptions: ReadonlyMap<string, string>;
}

/**
 * Columns not named here get no width of their own.
 */
const WIDTH: Readonly<Record<string, number>> = { status: 240, entities: 172, score: 172, rules: 200 };

/** The columns that the main process tells, with what the page shows in them. */
export function resultColumns(
  columns: readonly BatchSearchColumn[],
  rules: RuleNames,
  t: TFunction,
): RichTableColumn<BatchSearchRow>[] {
  // Keyed by column id. Columns without an entry, such as those of the file, keep the defaults set
  // below.
  const contents: Record<string, Partial<RichTableColumn<BatchSearchRow>>> = {
    status: { cell: (row) => <StatusCell row={row} />, valueLabel: (value) => valueLabel('status', value, rules, t) },
    entities: { cell: (row) => <HitsCell row={row} /> },
    score: { cell: ({ hits: [best] }): ReactNode => <ScoreBar score={best?.hitScore} /> },
    rules: {
      cell: ({ hits }) => <RulesCount rules={firedRules(hits)} {...rules} />,
      valueLabel: (value) => valueLabel('rules', value, rules, t),
    },
  };
  // The spreads come last so that they add to or replace the defaults. The hasOwn checks keep an
  // id such as "constructor" from finding a member that objects inherit.
  return columns.map(({ id, label, kind, match }) => ({
    id,
    kind,
    match,
    label: label || t(`batchSearch.table.columns.${id}`),
    getValue: (row) => cellText(row, id),
    ...(Object.hasOwn(WIDTH, id) && { width: WIDTH[id] }),
    ...(Object.hasOwn(contents, id) && contents[id]),
  }));
}

/** What filters and empty cells go by. */
function cellText({ status, input, hits, change }: BatchSearchRow, columnId: string): string {
  switch (columnId) {
    case 'status':
      return status;
    case 'entities':
      // A zero is written only when the row lost entities since the run before: no hits and two
      // lost ones give "0", no hits and none lost give an empty cell.
      return hits.length > 0 || change?.lostEntities?.length ? String(hits.length) : '';
    case 'score':
      // Reads the first hit, as the score cell does, so both speak of the same entity. A score of
      // 0.9 becomes "0.90"; without one the text is empty.
      return hits[0]?.hitScore?.toFixed(2) ?? '';
    case 'rules':
      return firedRules(hits).join(' ');
    default: {
      // Other ids are taken as file columns behind a prefix, which keeps a file's own "status"
      // column apart from the row's status. A column that the row lacks gives an empty text.
      const column = columnId.slice(INPUT_PREFIX.length);
      return Object.hasOwn(input, column) ? input[column]! : '';
    }
  }
}

/**
 * Each rule once, in sorted order: hits with [b, a] and [b] give [a, b].
 */
const firedRules = (hits: readonly BatchSearchHit[]): string[] =>
  [...new Set(hits.flatMap(({ rulesFired = [] }) => rulesFired))].sort();

/**
 * A rule without a description is shown by its id, and a missing code is left out: "R2 Same name",
 * "R3 b", or just "x".
 */
export const ruleText = (rule: string, { codes, descriptions }: RuleNames): string =>
  [codes.get(rule), descriptions.get(rule) ?? rule].filter(Boolean).join(' ');

function valueLabel(field: string, value: string, rules: RuleNames, t: TFunction): string {
  if (field === 'rules') return ruleText(value, rules);
  return isRowStatus(value) ? statusLabel(value, t) : value;
}

/** The chip with codes for what the user typed in their own language; what names nothing stays. */
export function normalizeChip(chip: FilterChip, rules: RuleNames, t: TFunction): FilterChip {
  const codeOf: Record<string, (value: string) => string | undefined> = {
    status: (value) => statusFromText(value, t),
    change: (value) => changeFromText(value, t),
    // A rule can be typed as its id, its code or its full text; the key of the entry found is the
    // id that the filter needs.
    rules: (value) => [...rules.codes].find(([rule, code]) => isNamed(value, rule, code, ruleText(rule, rules)))?.[0],
  };
  if (!Object.hasOwn(codeOf, chip.field)) return chip;
  return { ...chip, values: chip.values.map((value) => codeOf[chip.field]!(value) ?? value) };
}

/** The charts of the columns that hold codes, their bars named in words. */
export function labelledProfiles(
  profiles: Readonly<Record<string, ColumnProfile>>,
  rules: RuleNames,
  t: TFunction,
): Readonly<Record<string, ColumnProfile>> {
  // Only topN charts are relabelled. Bars for the rest, or without a filter value, don't stand for
  // one code and keep their label. An empty object leaves the profile as it came from the spread
  // below.
  const labelled = (field: string) => {
    const profile = profiles[field];
    if (profile?.chart.kind !== 'topN') return {};
    const data = profile.chart.data.map((bar) =>
      bar.other || bar.fval === undefined ? bar : { ...bar, label: valueLabel(field, bar.fval, rules, t) },
    );
    return { [field]: { ...profile, chart: { ...profile.chart, data } } };
  };
  return { ...profiles, ...labelled('status'), ...labelled('rules') };
}
