import type { LucideIcon } from 'lucide-react';
import type { ReactNode } from 'react';

export type MenuItemProps = {
  icon: LucideIcon;
  label: string;
  onClick: () => void;
  tone?: 'accent' | 'neutral';
  trailing?: ReactNode;
};

/**
 * One row of the account menu. The second click of a double click doesn't count: it would hit the row that has taken the
 * place of the first one's, and cancel a sign-in that has just begun.
 */
export function MenuItem({ icon: Icon, label, onClick, tone = 'accent', trailing }: MenuItemProps) {
  return (
    <button
      type="button"
      role="menuitem"
      className="vr-account-item"
      data-tone={tone}
      onClick={({ detail: clicks }) => clicks < 2 && onClick()}
    >
      <Icon aria-hidden />
      <span>{label}</span>
      {trailing}
    </button>
  );
}
