import './CompareSlot.css';

/** Marks one of two compared sides by its letter and colour. The name beside it tells screen readers the same. */
export function CompareSlot({ side, size }: { side: 'A' | 'B'; size?: 'small' }) {
  return (
    <span aria-hidden className="vr-compare-slot" data-side={side} data-size={size}>
      <b>{side}</b>
    </span>
  );
}
