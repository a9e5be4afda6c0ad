/*
 * Draws a table with one row for each rule group and one column for each distinct rule, with a
 * checkbox where the group has that rule and a dash where it hasn't. It keeps no state: what is
 * switched off comes in through `disabled`, and a click sends a new map up through `change`, which
 * has to come back as a prop before the box shows it.
 */
import { useTranslation } from 'react-i18next';
import type { RuleGroup, RuleRole } from '../../../../shared/rules.ts';
import { Checkbox } from '../../../components/ui/Checkbox.tsx';
import { translatedRule } from '../../../connection/rule-texts.ts';
import './RuleMatrix.css';
import { type DisabledByRole, ruleColumns, switchRule } from './rule-choice.ts';

export type RuleMatrixProps = {
  groups: RuleGroup[];
  disabled: DisabledByRole;
  highlighted: RuleRole[];
  /**
   * `role` names the group that was just changed, while `disabled` is the whole map for all
   * groups, ready to replace the old one.
   */
  change: (role: RuleRole, disabled: DisabledByRole) => void;
};

/** Which rule works in which group: most serve several, and are switched off in each by itself. */
export function RuleMatrix({ groups, disabled, highlighted, change }: RuleMatrixProps) {
  const { t } = useTranslation();
  // A rule without a description goes by its id. Header and rows both walk this one list, so a
  // cell stands under the right rule.
  const columns = ruleColumns(groups).map(({ id, description = id }) => ({ id, text: translatedRule(description, t) }));
  return (
    <div className="vr-rule-matrix">
      <table>
        <thead>
          <tr>
            <td />
            {columns.map(({ id, text }) => (
              <th key={id} scope="col" title={text}>
                <span>{text}</span>
              </th>
            ))}
          </tr>
        </thead>
        <tbody>
          {groups.map(({ role, rules }) => {
            // Also the first half of each checkbox's `aria-label`, since the box has no visible
            // label of its own.
            const title = t(`profiles.form.rules.groups.${role}.title`);
            // `|| undefined` leaves the attribute out; a plain `false` would be written as the
            // text "false" and still match a selector for the bare attribute.
            return (
              <tr key={role} data-highlighted={highlighted.includes(role) || undefined}>
                <th scope="row" title={t(`profiles.form.rules.groups.${role}.help`)}>
                  {title}
                </th>
                {columns.map(({ id, text }) => (
                  <td key={id}>
                    {rules.some((rule) => rule.id === id) ? (
                      <Checkbox
                        aria-label={`${title} · ${text}`}
                        checked={!disabled[role].includes(id)}
                        onChange={(event) =>
                          change(role, switchRule(disabled, { role, ruleId: id, isEnabled: event.target.checked }))
                        }
                      />
                    ) : (
                      '—'
                    )}
                  </td>
                ))}
              </tr>
            );
          })}
        </tbody>
      </table>
    </div>
  );
}
