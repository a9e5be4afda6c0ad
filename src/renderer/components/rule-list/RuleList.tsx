/*
 * Shows a label with a rule chip for each entry, either wrapped freely or held to one line. For
 * one line, a hidden copy of all chips and the more-text is measured, and `fitChips` turns the
 * widths into a count. Chips beyond it are left out of the row, and a hover card on the more-text
 * lists all of them.
 */
import { useTranslation } from 'react-i18next';
import { useFittingRow } from '../../lib/use-fitting-row.ts';
import { HoverCard } from '../HoverCard.tsx';
import { fitChips } from './fit-chips.ts';
import { RuleChip } from './RuleChip.tsx';
import './RuleList.css';

export type RuleListEntry = { id: string; code?: string; description?: string };

export type RuleListProps = {
  label: string;
  rules: RuleListEntry[];
  /** Keeps the chips on one line, whose end counts those that don't fit. */
  truncate?: boolean;
  labelAbove?: boolean;
};

export function RuleList({ label, rules, truncate = false, labelAbove = false }: RuleListProps) {
  return (
    <div className="vr-rule-list" data-label-above={labelAbove || undefined}>
      <span className="vr-rule-list-label">{label}</span>
      {truncate ? (
        <FittingChips rules={rules} />
      ) : (
        <div className="vr-rule-chips">
          <Chips rules={rules} />
        </div>
      )}
    </div>
  );
}

function Chips({ rules }: { rules: RuleListEntry[] }) {
  return rules.map(({ id, code, description }) => (
    <RuleChip key={id} rule={id} code={code} description={description} />
  ));
}

/**
 * The copy's last child is the more-text: widths 80, 60, 40 mean two chips and a more-text of 40.
 * An empty list gives 0 for it.
 */
const fitRules = (available: number, widths: number[]) => fitChips(available, widths.slice(0, -1), widths.at(-1) ?? 0);

export function FittingChips({ rules }: { rules: RuleListEntry[] }) {
  const { t } = useTranslation();
  // Built from the contents, so a new array with equal rules gives the same signature.
  const signature = rules.map(({ id, code, description }) => [id, code, description].join('\0')).join('\n');
  // While there is no measured fit, all chips are shown and `hidden` is 0. The copy's more-text
  // counts all rules, the highest number it can have to show.
  const { rowRef, copyRef, fit = rules.length } = useFittingRow(signature, fitRules);
  const hidden = rules.length - fit;
  return (
    <div ref={rowRef} className="vr-rule-chips vr-rule-chips-fitting">
      <Chips rules={rules.slice(0, fit)} />
      {hidden > 0 && (
        <HoverCard
          width={360}
          content={
            <div className="vr-rule-chips vr-rule-chips-all">
              <Chips rules={rules} />
            </div>
          }
        >
          <span className="vr-more-text">{t('ui.ruleList.more', { count: hidden })}</span>
        </HoverCard>
      )}
      <div className="vr-measured-copy" aria-hidden inert>
        <div ref={copyRef} className="vr-rule-chips">
          <Chips rules={rules} />
          <span className="vr-more-text">{t('ui.ruleList.more', { count: rules.length })}</span>
        </div>
      </div>
    </div>
  );
}
