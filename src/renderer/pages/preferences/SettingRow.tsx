/*
 * Puts label and description beside whatever control the caller passes as children. It has no
 * state; value and changes stay with the caller.
 */
import type { ReactNode } from 'react';
import { SettingText } from '../../components/ui/Switch.tsx';

/** A setting with its control at the right. */
export function SettingRow({
  label,
  description,
  children,
}: {
  label: string;
  description: ReactNode;
  children: ReactNode;
}) {
  return (
    <div className="vr-setting">
      <SettingText label={label} description={description} />
      <div className="vr-setting-control">{children}</div>
    </div>
  );
}
