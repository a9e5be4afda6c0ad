import type { KeyboardEvent } from 'react';

const TYPING_PAUSE_MS = 700;
let typed = '';
let typedAt = 0;

/** Moves the focus through a menu's rows: arrow keys, Home, End, and letters to the row that begins with them. */
export function moveThroughMenu(event: KeyboardEvent<HTMLElement>): void {
  const menu = event.currentTarget;
  const target = event.target as HTMLElement;
  if (target !== menu && !(isMenuRow(target) && target.closest('[role=menu]') === menu)) return; // typed into a form
  if (event.ctrlKey || event.metaKey || event.altKey) return;
  const rows = menuRows(menu);
  const at = rows.indexOf(target);
  const next = nextRow(event.key, rows, at);
  if (!next) return;
  event.preventDefault();
  next.focus();
}

function nextRow(key: string, rows: HTMLElement[], at: number): HTMLElement | undefined {
  switch (key) {
    case 'ArrowDown':
      return rows[at + 1] ?? rows[0];
    case 'ArrowUp':
      return rows[at - 1] ?? rows.at(-1);
    case 'Home':
      return rows[0];
    case 'End':
      return rows.at(-1);
    default:
      return key.length === 1 && key !== ' ' ? rowBeginningWith(key, rows, at) : undefined;
  }
}

function rowBeginningWith(letter: string, rows: HTMLElement[], at: number): HTMLElement | undefined {
  const now = Date.now();
  typed = now - typedAt < TYPING_PAUSE_MS ? typed + letter : letter;
  typedAt = now;
  const wanted = typed.toLowerCase();
  // A first letter goes on from the row in focus; further ones may still mean that row.
  const from = typed.length === 1 ? at + 1 : Math.max(at, 0);
  return [...rows.slice(from), ...rows.slice(0, from)].find((row) =>
    row.textContent.trim().toLowerCase().startsWith(wanted),
  );
}

function menuRows(menu: HTMLElement): HTMLElement[] {
  const rows = menu.querySelectorAll<HTMLElement>('[role^=menuitem]:enabled');
  return [...rows].filter((row) => row.closest('[role=menu]') === menu);
}

function isMenuRow(element: HTMLElement): boolean {
  return element.role?.startsWith('menuitem') ?? false;
}

/** Where the keys go when a menu opens: to its first row, or past the rows when it was opened by pointer. */
export function focusMenu(panel: HTMLElement, byKeyboard: boolean): void {
  const menu = panel.querySelector<HTMLElement>('[role=menu]');
  if (!menu) {
    if (byKeyboard) panel.querySelector<HTMLElement>('input, select, textarea, button')?.focus();
    return;
  }
  const row = byKeyboard && (menu.querySelector<HTMLElement>('[aria-checked=true]:enabled') ?? menuRows(menu)[0]);
  (row || menu).focus({ preventScroll: !row });
}
