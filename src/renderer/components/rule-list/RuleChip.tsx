import type { CSSProperties } from 'react';
import { ruleColor } from '../../lib/palette.ts';
import './RuleChip.css';

export type RuleChipProps = {
  /** The rule's id, which alone decides the colour. */
  rule: string;
  /** Its short name within the entity on screen, such as "R1". */
  code?: string;
  description?: string;
};

export function RuleChip({ rule, code, description }: RuleChipProps) {
  const color = ruleColor(rule);
  const style = { '--vr-rule': color, borderColor: faded(color, 0.28), backgroundColor: faded(color, 0.07) };
  return (
    <span className="vr-rule-chip" style={style as CSSProperties} title={rule}>
      <b>{code || rule}</b>
      {description && <span>{description}</span>}
    </span>
  );
}

function faded(color: string, opacity: number): string {
  const rgb = Number.parseInt(color.slice(1), 16);
  return `rgba(${rgb >> 16}, ${(rgb >> 8) & 255}, ${rgb & 255}, ${opacity})`;
}
