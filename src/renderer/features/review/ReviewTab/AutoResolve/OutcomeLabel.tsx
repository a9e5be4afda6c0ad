/*
 * Shows the outcome of a case as an icon, a name and an optional detail in the outcome's colour.
 * The colours are exported so that a table can give its rows the same tone.
 */
import {
  CircleAlert,
  CircleCheck,
  CircleDashed,
  CircleDot,
  CircleMinus,
  CircleSlash,
  CircleX,
  type LucideIcon,
} from 'lucide-react';
import type { CSSProperties } from 'react';
import { useTranslation } from 'react-i18next';
import type { CaseOutcome } from './run/report.ts';
import './OutcomeLabel.css';

/**
 * Several outcomes share a colour, such as left, stale and changed, so the icon and name tell them
 * apart. The Record type makes a new outcome a type error until it has an icon here and a colour
 * below.
 */
const OUTCOME_ICON: Readonly<Record<CaseOutcome, LucideIcon>> = {
  kept: CircleCheck,
  rejected: CircleX,
  mixed: CircleDot,
  left: CircleMinus,
  stale: CircleDashed,
  changed: CircleSlash,
  error: CircleAlert,
};

/** The same for the outcome and the rail of its row. */
export const OUTCOME_COLOR: Readonly<Record<CaseOutcome, string>> = {
  kept: 'var(--vr-review-keep)',
  rejected: 'var(--vr-red-text)',
  mixed: 'var(--vr-warning)',
  left: 'var(--vr-fg-subtle)',
  stale: 'var(--vr-fg-subtle)',
  changed: 'var(--vr-fg-subtle)',
  error: 'var(--vr-red-text)',
};

/**
 * An empty detail leaves its element out.
 */
export function OutcomeLabel({ outcome, detail }: { outcome: CaseOutcome; detail: string }) {
  const { t } = useTranslation();
  const Icon = OUTCOME_ICON[outcome];
  return (
    <span className="vr-outcome" style={{ '--vr-tone': OUTCOME_COLOR[outcome] } as CSSProperties}>
      <Icon aria-hidden />
      <b>{t(`review.auto.outcome.${outcome}`)}</b>
      {detail && (
        <span className="vr-cut" title={detail}>
          {detail}
        </span>
      )}
    </span>
  );
}
