import type { ReactNode, Ref } from 'react';
import './Switch.css';

/** The drawing of a switch: what it stands in carries its role and state. */
export function ToggleVisual({ checked }: { checked: boolean }) {
  return <span className="vr-toggle" data-checked={checked || undefined} aria-hidden="true" />;
}

/** What a setting is called, and what it does. */
export function SettingText({ label, description }: { label: string; description: ReactNode }) {
  return (
    <span className="vr-setting-text">
      <b>{label}</b>
      <span>{description}</span>
    </span>
  );
}

export type SwitchRowProps = {
  label: string;
  description: ReactNode;
  checked: boolean;
  disabled?: boolean;
  onClick: () => void;
  ref?: Ref<HTMLButtonElement>;
};

/** A setting that is on or off: a click anywhere on the row turns it. */
export function SwitchRow({ label, description, checked, ...button }: SwitchRowProps) {
  return (
    <button {...button} type="button" role="switch" aria-checked={checked} className="vr-switch">
      <SettingText label={label} description={description} />
      <ToggleVisual checked={checked} />
    </button>
  );
}
