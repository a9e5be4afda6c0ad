import type { KeyboardEventHandler, PointerEventHandler, RefCallback } from 'react';

/** Order, visibility and dragging of a table's columns, wired together. */
export interface ColumnLayout {
  /** Every available key, in the user's order. */
  order: readonly string[];
  visibleKeys: readonly string[];
  visibility: ColumnVisibility;
  drag: ColumnDrag;
  resetOrder: () => void;
  /** Drops a key from the stored order and shows it again. */
  forget: (key: string) => void;
  isCustomOrder: boolean;
}

export interface ColumnVisibility {
  hidden: ReadonlySet<string>;
  isHidden: (key: string) => boolean;
  toggle: (key: string) => void;
  showAll: () => void;
  hideAll: () => void;
  reveal: (keys: readonly string[]) => void;
  hiddenCount: number;
}

export interface ColumnWidths {
  widths: Readonly<Record<string, number>>;
  setWidth: (key: string, px: number) => void;
  resetWidth: (key: string) => void;
}

export interface ColumnDrag {
  /** `focusable` is for head cells without a button of their own. */
  thProps: (key: string, options?: { focusable?: boolean }) => HeadCellDrag;
  /** The last move, for people who don't see it. */
  announcement: string;
}

/** For the head cell of a column in a table, or for the axis of a diagram. */
export interface HeadCellDrag {
  ref: RefCallback<HTMLElement>;
  onPointerDown: PointerEventHandler<HTMLElement>;
  onKeyDown: KeyboardEventHandler<HTMLElement>;
  tabIndex?: number;
  'data-col-key': string;
}

export interface AddedColumns {
  /** In the order added. */
  keys: readonly string[];
  ready: boolean;
  add: (key: string) => void;
  remove: (key: string) => void;
}
