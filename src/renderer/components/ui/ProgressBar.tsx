import './ProgressBar.css';

export type ProgressBarProps = {
  /** What is under way, for those who don't see the words beside it. */
  label: string;
  /** Null while nobody can tell how much is left: the bar pulses. */
  percent: number | null;
  tone?: 'brand' | 'success' | 'muted';
  /** A light runs over the part that is done. */
  shimmer?: boolean;
};

export function ProgressBar({ label, percent, tone = 'brand', shimmer = false }: ProgressBarProps) {
  const width = percent === null ? 100 : Math.min(100, percent);
  return (
    <div
      role="progressbar"
      aria-label={label}
      aria-valuemin={0}
      aria-valuemax={100}
      aria-valuenow={percent === null ? undefined : width}
      className="vr-progress"
      data-tone={tone}
      data-unknown={percent === null || undefined}
      data-shimmer={shimmer || undefined}
    >
      <i style={{ translate: `${width - 100}%` }} />
    </div>
  );
}
