import type { ReactNode } from 'react';
import './Switch.css';

/** The drawing of a switch: what it stands in carries its role and state. */
export function ToggleVisual({ checked }: { checked: boolean }) {
  return <span className="vr-toggle" data-checked={checked || undefined} aria-hidden="true" />;
}

export type SwitchRowProps = {
  label: string;
  description: ReactNode;
  checked: boolean;
  disabled?: boolean;
  onClick: () => void;
};

/** A setting that is on or off: a click anywhere on the row turns it. */
export function SwitchRow({ label, description, checked, disabled, onClick }: SwitchRowProps) {
  return (
    <button
      type="button"
      role="switch"
      aria-checked={checked}
      disabled={disabled}
      className="vr-switch"
      onClick={onClick}
    >
      <span className="vr-switch-text">
        <b>{label}</b>
        <span>{description}</span>
      </span>
      <ToggleVisual checked={checked} />
    </button>
  );
}
