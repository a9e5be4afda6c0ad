import type { ReactNode } from 'react';
import './StatusBarOverlay.css';

interface StatusBarOverlayProps {
  children: ReactNode;
  /** Makes the whole overlay a button, so that the user can always get the bar back. */
  onDismiss?: () => void;
  title?: string;
  label?: string;
}

/** A line of a terminal over the whole bar. */
export function StatusBarOverlay({ children, onDismiss, title, label }: StatusBarOverlayProps) {
  const line = (
    <>
      <span className="vr-status-prompt">&gt;</span>
      <span className="vr-cut">{children}</span>
      <i className="vr-status-cursor" />
    </>
  );
  if (!onDismiss) return <div className="vr-status-overlay">{line}</div>;
  return (
    <button type="button" className="vr-status-overlay" title={title} aria-label={label} onClick={onDismiss}>
      {line}
    </button>
  );
}
