import type { LucideIcon } from 'lucide-react';
import type { ReactElement, ReactNode } from 'react';
import type { PagerProps } from './Pager.tsx';
import type { SegmentedOption } from './SegmentedControl.tsx';

export type ActionButton = {
  label: string;
  icon?: LucideIcon;
  onClick: () => void;
  disabled?: boolean;
  title?: string;
  /** Its icon spins. */
  busy?: boolean;
  /** Keeps its place and can be clicked, but isn't seen. */
  invisible?: boolean;
};

/** The main one, and at most one beside it. */
export type ActionButtons = [ActionButton, ActionButton?];

/** What a page header or a card's title row offers at its right. */
export type HeaderAction =
  | { kind: 'create'; buttons: ActionButtons }
  | DefaultAction
  | { kind: 'dropdown'; label: string; icon?: LucideIcon; menu: ReactElement }
  | SwitchAction
  | { kind: 'menu'; label: string; info: ReactNode; menu: ReactElement }
  | PagerAction;

export type DefaultAction = { kind: 'default'; buttons: ActionButtons };

export type SwitchAction = {
  kind: 'switch';
  label: string;
  value: string;
  options: SegmentedOption<string>[];
  onChange: (value: string) => void;
  hint?: string;
};

export type PagerAction = PagerProps & { kind: 'pager'; buttons?: ActionButtons };
