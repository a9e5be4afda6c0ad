import { HEALTH_WEAK } from './colors.ts';

/** A record in the middle of a chain, as wide as the mark of a link. */
export function CutRecordMark() {
  return (
    <svg aria-hidden width="16" height="9" fill="none">
      <path d="M0 4.5h3.5M12.5 4.5H16" strokeWidth="1.8" stroke="var(--vr-fg-subtle)" />
      <circle cx="8" cy="4.5" r="3.8" strokeWidth="1.4" stroke={HEALTH_WEAK} />
    </svg>
  );
}
