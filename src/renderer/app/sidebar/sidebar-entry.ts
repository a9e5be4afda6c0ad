import type { LinkProps } from '@tanstack/react-router';
import type { LucideIcon } from 'lucide-react';

/** A row of the sidebar: it leads to a route, or does something. */
export type SidebarEntry = {
  id: string;
  label: string;
  icon: LucideIcon;
  active: boolean;
  disabled?: boolean;
  /** Why a disabled entry is disabled. */
  disabledHint?: string;
} & ({ to: LinkProps['to']; onSelect?: undefined } | { to?: undefined; onSelect: () => void });

/** As they sit on the keyboard; entries after the tenth have none. */
export const NUMBER_KEYS = ['1', '2', '3', '4', '5', '6', '7', '8', '9', '0'] as const;
