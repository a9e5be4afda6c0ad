/*
 * Draws a count as a small badge, cut to "9+" from ten on, with the full label for tooltip and
 * screen readers.
 */
import './PendingCount.css';

/** How many things wait for the user. */
export function PendingCount({ count, label, ring = false }: { count: number; label: string; ring?: boolean }) {
  return (
    <span className="vr-pending-count" data-ring={ring || undefined} title={label}>
      <span aria-hidden="true">{count > 9 ? '9+' : count}</span>
      <span className="vr-visually-hidden">{label}</span>
    </span>
  );
}
