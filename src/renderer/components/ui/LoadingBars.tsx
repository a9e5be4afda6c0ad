import './LoadingBars.css';

/** Stands for a page whose content nobody knows yet. */
export function LoadingBars() {
  return (
    <div className="vr-loading-bars" aria-busy="true">
      <span />
      <span />
      <span />
      <span />
    </div>
  );
}
