/*
 * Lays out why a row hit an entity: the rules, a table of the file's values beside the record's,
 * and a picker when several records matched. Loading and the choice of the record belong to
 * useRowComparison, which gets all props but the rule codes. Picking a record calls back into that
 * hook, and the comparison it returns is drawn here.
 */
import { FileText } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import { type ComparisonColumn, ComparisonTable } from '../../../components/comparison-table/ComparisonTable.tsx';
import { Picker } from '../../../components/picker/Picker.tsx';
import { RuleList } from '../../../components/rule-list/RuleList.tsx';
import { ViewState } from '../../../components/ui/ViewState.tsx';
import { useRuleDescriptions } from '../../../connection/use-rule-descriptions.ts';
import { useCountText } from '../../../providers/use-count-text.ts';
import { useFieldLabels } from '../use-field-labels.ts';
import { comparisonLines, recordLabel } from './row-comparison.ts';
import './ScreeningRowComparison.css';
import { type ComparedRow, useRowComparison } from './use-row-comparison.ts';

export interface ScreeningRowComparisonProps extends ComparedRow {
  ruleCodes: ReadonlyMap<string, string>;
}

/** Why a row hit an entity: its values beside those of the matched record. */
export function ScreeningRowComparison({ ruleCodes, ...compared }: ScreeningRowComparisonProps) {
  const { config, columnMapping } = compared;
  const { t } = useTranslation();
  const countText = useCountText();
  // Also words the state when there is no comparison, so each state that can occur then needs a
  // text under this key. Any state but "loading" is drawn as an error.
  const text = (key: string) => t(`batchSearch.compare.${key}`);
  const descriptions = useRuleDescriptions(config.id);
  const labels = useFieldLabels(config, columnMapping);
  // The picker needs at least two matched ids and a current recordId. A record may be absent from
  // the records map: its label then falls back to the id, and a missing count of equal attributes
  // reads as 0.
  const { state, comparison, records, matchedIds, recordId, equalAttributes, pickRecord } = useRowComparison(compared);

  // The table uses each kind twice, so the widths add up to 100%: 15 + 35 for the file's side and
  // 15 + 35 for the record's.
  const column = (kind: ComparisonColumn['kind'], key: string): ComparisonColumn => ({
    kind,
    width: kind === 'label' ? '15%' : '35%',
    header: { kind: 'text', label: text(key) },
  });
  return (
    <section className="vr-row-comparison">
      <header>
        <h3 className="vr-overline">{t('batchSearch.rowDialog.comparison')}</h3>
        {comparison && (
          <RuleList
            label={text('matchedBy')}
            rules={comparison.rules.map((id) => ({
              id,
              code: ruleCodes.get(id),
              description: descriptions.get(id),
            }))}
            truncate
          />
        )}
        {matchedIds.length > 1 && recordId !== undefined && (
          <Picker
            icon={FileText}
            title={text('pickRecord')}
            value={recordId}
            onChange={pickRecord}
            options={matchedIds.map((id) => ({
              value: id,
              label: recordLabel(records.get(id), id),
              hint: countText('batchSearch.compare.equalAttributes', equalAttributes.get(id) ?? 0),
            }))}
          />
        )}
      </header>
      {comparison ? (
        <ComparisonTable
          columns={[
            column('label', 'fileColumn'),
            column('values', 'queryValue'),
            column('label', 'field'),
            column('values', 'recordValue'),
          ]}
          lines={comparisonLines(comparison.lines, labels)}
        />
      ) : (
        <ViewState kind={state === 'loading' ? 'loading' : 'error'}>{text(state)}</ViewState>
      )}
    </section>
  );
}
