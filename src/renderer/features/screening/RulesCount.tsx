/*
 * Shows the number of fired rules on a button and lists them as chips in a hover card, in the
 * order of their codes.
 */
import { useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import { HoverCard } from '../../components/HoverCard.tsx';
import { keepFromRow } from '../../components/rich-table/RichTableCell.tsx';
import { RuleChip } from '../../components/rule-list/RuleChip.tsx';
import { byRuleCode } from '../../lib/rule-codes.ts';
import './RulesCount.css';

export interface RulesCountProps {
  /**
   * Each rule may occur only once, as it is the key of its chip.
   */
  rules: readonly string[];
  /** Short names of the run's rules, such as "R1". */
  codes: ReadonlyMap<string, string>;
  /**
   * Looked up by the same rule names as the codes. A rule that is absent still gets a chip, just
   * without a description.
   */
  descriptions: ReadonlyMap<string, string>;
}

/** How many rules fired; which ones, on hover. */
export function RulesCount({ rules, codes, descriptions }: RulesCountProps) {
  const { t } = useTranslation();
  // toSorted makes a copy, so the array that belongs to the row keeps its order.
  const sorted = useMemo(() => rules.toSorted(byRuleCode(codes)), [rules, codes]);
  const count = rules.length;
  const chips = (
    <div className="vr-rules-fired">
      <p className="vr-overline">{t('batchSearch.table.rulesHeading', { count })}</p>
      {sorted.map((rule) => (
        <RuleChip key={rule} rule={rule} code={codes.get(rule)} description={descriptions.get(rule)} />
      ))}
    </div>
  );
  // The button shows a bare count, so its aria-label names the rules in the order of the chips.
  return (
    <HoverCard content={chips} width={420}>
      <button type="button" className="vr-rules-count" aria-label={sorted.join(', ')} onClick={keepFromRow}>
        {t('batchSearch.table.rulesCount', { count })}
      </button>
    </HoverCard>
  );
}
