/*
 * Draws a button that shows whether an overlay is on, reports each click as a usage event and asks
 * the parent for the opposite state; it keeps no state itself.
 */
import type { LucideIcon } from 'lucide-react';
import type { UsageEvents } from '../../../../shared/usage-events.ts';
import { DiagramActionButton } from '../../../components/chart-card/DiagramActionButton.tsx';
import { track } from '../../../lib/track.ts';

export interface OverlayToggleProps {
  overlay: UsageEvents['Diagram Overlay Toggled']['overlay'];
  icon: LucideIcon;
  label: string;
  title: string;
  isOn: boolean;
  onChange: (isOn: boolean) => void;
}

/** Switches something that is drawn over a diagram. */
export function OverlayToggle({ overlay, icon, label, title, isOn, onChange }: OverlayToggleProps) {
  return (
    <DiagramActionButton
      icon={icon}
      label={label}
      title={title}
      active={isOn}
      aria-pressed={isOn}
      onClick={() => {
        // Names the state the click leads to: `off` where `isOn` is still true.
        track('Diagram Overlay Toggled', { overlay, state: isOn ? 'off' : 'on' });
        onChange(!isOn);
      }}
    />
  );
}
