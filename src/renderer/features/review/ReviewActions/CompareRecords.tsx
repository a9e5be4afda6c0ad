/*
 * Shows two records side by side, one line for each compared field, under a band that tells which
 * rules join them. With `chooser`, the headings become controls, the band gives a hint, and either
 * record may be absent. Without it, both records are needed, or a short message takes the place of
 * the table. `useLines` makes the lines for both cases, so the table itself doesn't know whether a
 * choice is still going on.
 */
import type { ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import { type Record as EntityRecord, fieldById } from '../../../../shared/record-fields.ts';
import type { SchemaConfig } from '../../../../shared/use-cases.ts';
import { compareValues } from '../../../../shared/value-compare.ts';
import { CardBand } from '../../../components/Card.tsx';
import { type ComparisonColumn, ComparisonTable } from '../../../components/comparison-table/ComparisonTable.tsx';
import { RecordHeader } from '../../../components/record-header/RecordHeader.tsx';
import { RuleList } from '../../../components/rule-list/RuleList.tsx';
import { comparedFieldIds, compareRecords } from '../../../lib/compare-records.ts';
import { useUsecaseText } from '../../../lib/usecase-text.ts';
import type { Side } from '../../../review/decisions/review-state.ts';
import { PartBadge, useRecordPartLabels } from '../../../review/split.tsx';
import type { useRuleEntries } from '../../diagrams/records/use-rule-entries.ts';
import { recordName, tellingValue } from '../record-name.ts';

export interface CompareRecordsProps {
  /** The rules of the link, by their ids. */
  ruleIds: readonly string[];
  rules: ReturnType<typeof useRuleEntries>;
  a: EntityRecord | undefined;
  b: EntityRecord | undefined;
  config: SchemaConfig;
  /** While the records are still chosen: puts a side's heading into the control that chooses another one. */
  chooser?: (side: Side, heading: ReactNode) => ReactNode;
}

/** Two records field by field, under the rules that join them. */
export function CompareRecords({ ruleIds, rules, a, b, config, chooser }: CompareRecordsProps) {
  const { t } = useTranslation();
  const lines = useLines(a, b, config);
  // Stays below the hooks: React needs them to run in the same order on every render, also when a
  // record is gone.
  if (!chooser && !(a && b)) return <CardBand last>{t('review.actions.recordGone')}</CardBand>;

  // Two of these at 40% and the label column at 20% fill the width; a change to one needs a change
  // to the others.
  const column = (side: Side, record: EntityRecord | undefined): ComparisonColumn => {
    const heading = <RecordHeading side={side} record={record} config={config} />;
    return {
      kind: 'values',
      width: '40%',
      header: { kind: 'node', content: chooser ? chooser(side, heading) : heading },
    };
  };
  return (
    <>
      <CardBand className="vr-compared-by">
        {chooser ? (
          t('review.draft.hint')
        ) : ruleIds.length === 0 ? (
          t('review.actions.compare.noRule')
        ) : (
          <RuleList label={t('review.actions.compare.joinedBy')} rules={rules.entriesOf(ruleIds)} truncate />
        )}
      </CardBand>
      <div className="vr-compared-records">
        <ComparisonTable
          columns={[
            { kind: 'label', width: '20%', header: { kind: 'text', label: t('review.actions.compare.colField') } },
            column('a', a),
            column('b', b),
          ]}
          lines={lines}
        />
      </div>
    </>
  );
}

function RecordHeading({
  side,
  record,
  config,
}: {
  side: Side;
  record: EntityRecord | undefined;
  config: SchemaConfig;
}) {
  const { t } = useTranslation();
  // Has to come before the return for a side without a record, as it is a hook.
  const part = useRecordPartLabels().get(record?.id ?? '');
  if (!record) return t('review.draft.choose', { slot: side.toUpperCase() });
  return <RecordHeader lead={part && <PartBadge label={part} />} title={recordName(record, config)} id={record.id} />;
}

/** Until both records are chosen, all fields stand there with what is known. */
function useLines(a: EntityRecord | undefined, b: EntityRecord | undefined, config: SchemaConfig) {
  const { fieldLabel } = useUsecaseText(config.id);
  // A side without a record gives an empty string, which `listOf` turns into no value at all.
  const shownValue = (record: EntityRecord | undefined, id: string) => (record ? tellingValue(record, config, id) : '');
  // `compareRecords` needs both records. Until then the same fields come from the config, with a
  // status that is merely not `match`, so that no two values are handed on as a pair.
  const rows =
    a && b
      ? compareRecords(a, b, config, tellingValue)
      : comparedFieldIds(config).map((id) => ({ id, a: shownValue(a, id), b: shownValue(b, id), status: 'missing' }));
  return rows.map((row) => {
    const field = fieldById(config, row.id);
    // A row whose id the config doesn't know is still shown, under the bare id.
    const label = field ? fieldLabel(field) : row.id;
    // With 'Karl' on one side and nothing on the other, this passes ['Karl'], [] and no pair; the
    // third argument is there for matching rows alone.
    const values = compareValues(listOf(row.a), listOf(row.b), row.status === 'match' ? [row.a, row.b] : undefined);
    return { key: row.id, cells: [{ text: label, title: label }, values.a, values.b] };
  });
}

/**
 * A list with an empty string in it would count as one value.
 */
const listOf = (value: string) => (value === '' ? [] : [value]);
