import type { LucideIcon } from 'lucide-react';
import type { ReactNode } from 'react';

export type MenuItemProps = {
  icon: LucideIcon;
  label: string;
  onClick: () => void;
  tone?: 'accent' | 'neutral';
  trailing?: ReactNode;
};

/** One row of the account menu. */
export function MenuItem({ icon: Icon, label, onClick, tone = 'accent', trailing }: MenuItemProps) {
  return (
    <button type="button" role="menuitem" className="vr-account-item" data-tone={tone} onClick={onClick}>
      <Icon aria-hidden />
      <span>{label}</span>
      {trailing}
    </button>
  );
}
