/** Something to know before a file is searched. "blocking" ones keep it from being searched. */
export interface BatchSearchIssue {
  code:
    | 'empty-file'
    | 'too-many-rows'
    | 'unknown-field'
    | 'no-mapping'
    | 'duplicate-target'
    | 'structure-mismatch'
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
  const name = code.replace(/-(\w)/g, (_, letter: string) => letter.toUpperCase());
  const values = Object.entries(params).map(([param, value]) => [
    param,
    typeof value === 'object' ? value.join(', ') : value,
  ]);
  return { key: `batchSearch.issues.${name}`, values: Object.fromEntries(values) };
}
