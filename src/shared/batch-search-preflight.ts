/*
 * Predicts from the mapping and the rules, without searching, whether a batch search can find
 * anything. `preflightBatchSearch` first turns the mapping into a map from each searched field to
 * its columns, then holds that map against the rules of the requested set. Both steps append to
 * one shared list of issues, so the list follows the order of the checks and not the severity.
 * Callers ask `hasBlockingIssue` whether to stop and `issueMessage` for the text to show.
 */
import { normalizeColumn, WHOLE_PERSON_NAME } from './auto-map.ts';
import { FULL_NAME_FIELD, FULL_NAME_PARTS, supportsFullName } from './full-name.ts';
import type { ColumnMapping } from './ipc-contracts/common.ts';
import { fieldsOfRule, type IndexedRuleSet, ruleCanFire } from './rule-fields.ts';

/** Files with more rows are refused. */
export const BATCH_SEARCH_MAX_ROWS = 100_000;

/** Something to know before a file is searched. "blocking" ones keep it from being searched. */
export interface BatchSearchIssue {
  /**
   * `issueMessage` derives the key of the text from the code, so a new or renamed code needs its
   * text under `batchSearch.issues`.
   */
  code:
    | 'empty-file'
    | 'too-many-rows'
    | 'unknown-field'
    | 'no-mapping'
    | 'duplicate-target'
    | 'structure-mismatch'
    | 'shared-values-only'
    | 'rule-set-default-only'
    | 'rule-set-not-selectable'
    | 'rule-usage-unknown'
    | 'unknown-rule-set'
    | 'rule-set-empty'
    | 'field-not-used'
    | 'no-rule-can-fire'
    | 'rules-unreachable'
    | 'partial-fields'
    | 'no-hits-capability';
  severity: 'blocking' | 'warning' | 'info';
  /**
   * Fills the placeholders of the text; lists are joined with commas.
   */
  params?: Readonly<Record<string, string | number | readonly string[]>>;
}

/** What is known of a file and its mapping before the search. */
export interface BatchSearchCheck {
  issues: BatchSearchIssue[];
  /** The ids of the rules that can match; null when that isn't known. */
  reachableRules: string[] | null;
}

/** `BatchSearchCheck` with the file that was checked. */
export interface CheckedFile extends BatchSearchCheck {
  rows: number;
  columns: string[];
}

export function hasBlockingIssue(issues: readonly BatchSearchIssue[]): boolean {
  return issues.some(({ severity }) => severity === 'blocking');
}

/** The text of a finding: its key and what is filled in. */
export function issueMessage({ code, params = {} }: BatchSearchIssue): {
  key: string;
  values: Record<string, string | number>;
} {
  // "no-rule-can-fire" becomes "noRuleCanFire".
  const name = code.replace(/-(\w)/g, (_, letter: string) => letter.toUpperCase());
  const values = Object.entries(params).map(([param, value]) => [
    param,
    typeof value === 'object' ? value.join(', ') : value,
  ]);
  return { key: `batchSearch.issues.${name}`, values: Object.fromEntries(values) };
}

/**
 * Looked up with the result of `normalizeColumn`, so entries must be in lower case without spaces
 * or signs: "Legal Name" is found as "legalname".
 */
const WHOLE_COMPANY_NAME: ReadonlySet<string> = new Set([
  'name',
  'company',
  'organisation',
  'organization',
  'organisationname',
  'organizationname',
  'entityname',
  'legalname',
  'businessname',
  'firm',
]);

/** What many parties have in common, by the last part of a field's id: place, date and source. */
const SHARED_VALUES = new RegExp(
  `^(?:${[
    'street|house|house_?(?:number|no)|(?:post|postal|zip)_?code|zip|city|town|place|region|state|province|county',
    'country(?:_?code)?|nation(?:ality)?|lat(?:itude)?|lng|lon(?:gitude)?|address',
    'born|dob|birth_?(?:date|day|year)|date_?of_?birth|recorded_?at|(?:data_?)?source',
  ].join('|')})$`,
  'i',
);

export interface PreflightInput {
  /** The rows that were read, and whether the file has more. */
  rows: number;
  /**
   * Blocks the search, since the rows that were read aren't the whole file.
   */
  truncated: boolean;
  columns: readonly string[];
  columnMapping: ColumnMapping;
  /** The ids of the fields that can be searched. */
  searchFields: readonly string[];
  requestedRuleSet: string;
  /** Null when the engine has no such rule set, absent when its rules aren't known. */
  ruleSet?: IndexedRuleSet | null;
  canSelectRuleSet: boolean;
  /** The engine tells which rules matched. */
  hitsCapability: boolean;
}

/** Judges whether searching a file can find anything, before it is done. */
export function preflightBatchSearch(input: PreflightInput): BatchSearchCheck {
  const { rows, truncated, canSelectRuleSet, requestedRuleSet, hitsCapability } = input;
  const issues: BatchSearchIssue[] = [];
  if (rows === 0) issues.push({ code: 'empty-file', severity: 'blocking' });
  if (truncated) issues.push({ code: 'too-many-rows', severity: 'blocking', params: { max: BATCH_SEARCH_MAX_ROWS } });
  // Has to run before `checkRules`, which needs the fields that it gives.
  const mapped = checkMapping(input, issues);
  if (!canSelectRuleSet) {
    // With a fixed rule set, asking for "default" merely leaves a note, while any other name
    // blocks.
    issues.push(
      requestedRuleSet === 'default'
        ? { code: 'rule-set-default-only', severity: 'info' }
        : { code: 'rule-set-not-selectable', severity: 'blocking', params: { ruleSet: requestedRuleSet } },
    );
  }
  const reachableRules = checkRules(input, mapped, issues);
  if (!hitsCapability) issues.push({ code: 'no-hits-capability', severity: 'warning' });
  return { issues, reachableRules };
}

/** Gives the columns of each field that is searched. */
function checkMapping(
  { columns, columnMapping, searchFields }: PreflightInput,
  issues: BatchSearchIssue[],
): Map<string, string[]> {
  const columnsOf = new Map<string, string[]>();
  // Columns that have a target, so that they aren't proposed again as an overlooked whole name.
  const mappedColumns = new Set<string>();
  for (const [column, target] of Object.entries(columnMapping)) {
    // Columns that were left out, and those that the file doesn't have, count for nothing and
    // bring no issue.
    if (!target || !columns.includes(column)) continue;
    const isWholeName = target === FULL_NAME_FIELD;
    if (isWholeName ? supportsFullName(searchFields) : searchFields.includes(target)) {
      for (const field of isWholeName ? FULL_NAME_PARTS : [target]) {
        // A whole name feeds both parts. With "name" as whole name and "note" as `lastName`,
        // `firstName` has ["name"] and `lastName` has ["name", "note"], which is then reported as
        // a duplicate.
        columnsOf.set(field, [...(columnsOf.get(field) ?? []), column]);
      }
    } else {
      issues.push({ code: 'unknown-field', severity: 'warning', params: { field: target, column } });
    }
    // A whole name counts as mapped even where the parts can't be searched: it has brought
    // `unknown-field`, and shouldn't bring `structure-mismatch` as well.
    if (isWholeName || searchFields.includes(target)) mappedColumns.add(column);
  }
  if (columnsOf.size === 0) issues.push({ code: 'no-mapping', severity: 'blocking' });
  for (const [field, columns] of columnsOf) {
    if (columns.length > 1) issues.push({ code: 'duplicate-target', severity: 'warning', params: { field, columns } });
  }

  const fields = [...columnsOf.keys()];
  // `every` is true for an empty list, hence the check of the length. The last part of the id
  // decides: "address.country" is tested as "country".
  if (fields.length > 0 && fields.every((field) => SHARED_VALUES.test(field.split('.').at(-1)!))) {
    issues.push({ code: 'shared-values-only', severity: 'warning', params: { fields } });
  }

  const lookForWholeName = (fields: readonly string[], names: ReadonlySet<string>) => {
    // Nothing to propose if one of the fields can't be searched, or if one of them already has a
    // column.
    if (!fields.every((field) => searchFields.includes(field)) || fields.some((field) => columnsOf.has(field))) return;
    const column = columns.find((column) => !mappedColumns.has(column) && names.has(normalizeColumn(column)));
    if (column !== undefined) {
      issues.push({ code: 'structure-mismatch', severity: 'warning', params: { column, fields } });
    }
  };
  lookForWholeName(FULL_NAME_PARTS, WHOLE_PERSON_NAME);
  lookForWholeName(['companyName'], WHOLE_COMPANY_NAME);
  return columnsOf;
}

/** Gives the rules that can match. */
function checkRules(
  { ruleSet, requestedRuleSet }: PreflightInput,
  columnsOf: ReadonlyMap<string, readonly string[]>,
  issues: BatchSearchIssue[],
): string[] | null {
  const named = { ruleSet: requestedRuleSet };
  // Undefined means that the rules aren't known, which merely warns; null means that the set
  // doesn't exist, which blocks below.
  if (ruleSet === undefined) {
    issues.push({ code: 'rule-usage-unknown', severity: 'warning' });
    return null;
  }
  if (!ruleSet || ruleSet.rules.length === 0) {
    issues.push({ code: ruleSet ? 'rule-set-empty' : 'unknown-rule-set', severity: 'blocking', params: named });
    return null;
  }
  const { rules } = ruleSet;
  // Reads all rules, including those that can't match, so a field counts as used even if its rule
  // lacks another one.
  const read = new Set(rules.flatMap(fieldsOfRule));
  for (const [field, columns] of columnsOf) {
    if (read.has(field)) continue;
    issues.push({ code: 'field-not-used', severity: 'warning', params: { field, columns, ...named } });
  }
  // `no-mapping` already blocks the search, so no verdict on the rules is added.
  if (columnsOf.size === 0) return null;

  const mappedFields = new Set(columnsOf.keys());
  // True if the rule can match with these fields, null if that can't be told.
  const answers = rules.map((rule) => ruleCanFire(rule, mappedFields));
  const reachable = rules.filter((_, at) => answers[at] === true);
  if (reachable.length === 0) {
    // A single rule that can't be judged is enough for a warning, as it might still match.
    const severity = answers.includes(null) ? 'warning' : 'blocking';
    issues.push({ code: 'no-rule-can-fire', severity, params: named });
  } else if (reachable.length < rules.length) {
    const params = { reachable: reachable.length, total: rules.length };
    issues.push({ code: 'rules-unreachable', severity: 'info', params });
  }

  // Grouped by the missing fields, so that rules lacking the same ones share an issue.
  const partial = new Map<string, { missing: string[]; rules: Set<string> }>();
  for (const { id, matchers } of reachable) {
    for (const { keyFields, optional } of matchers) {
      const missing = keyFields.filter((field) => !mappedFields.has(field));
      // Partial means that some key fields are mapped and some aren't: with `firstName` and
      // `lastName` as keys and `lastName` mapped, `firstName` is missing. Optional matchers are
      // passed over.
      if (optional || missing.length === 0 || missing.length === keyFields.length) continue;
      const key = missing.join('+');
      const group = partial.get(key) ?? { missing, rules: new Set() };
      partial.set(key, group);
      group.rules.add(id);
    }
  }
  for (const { missing, rules } of partial.values()) {
    issues.push({ code: 'partial-fields', severity: 'warning', params: { missing, rules: [...rules] } });
  }
  // Empty when no rule is sure to be able to match, unlike the null above; rules that couldn't be
  // judged are left out.
  return reachable.map(({ id }) => id);
}
