import { useEffect } from 'react';
import { NUMBER_KEYS, type SidebarEntry } from './sidebar-entry.ts';

/** Digits typed into a field, or pressed in a dialog, keep their meaning. */
const KEEPS_ITS_KEYS =
  'input:not([type="radio"], [type="checkbox"]), textarea, select, [contenteditable]:not([contenteditable="false"]), dialog, [role="dialog"], [role="alertdialog"]';

export function useNumberKeys(entries: readonly SidebarEntry[], select: (entry: SidebarEntry) => void): void {
  useEffect(() => {
    const onKeyDown = (event: KeyboardEvent) => {
      if (event.ctrlKey || event.metaKey || event.altKey || event.shiftKey) return;
      if (event.target instanceof Element && event.target.closest(KEEPS_ITS_KEYS)) return;
      // The focus leaves a dialog whose button is disabled while it works.
      if (document.querySelector('dialog:modal')) return;
      const entry = entries[NUMBER_KEYS.findIndex((key) => key === event.key)];
      if (!entry) return;
      event.preventDefault();
      select(entry);
    };
    window.addEventListener('keydown', onKeyDown);
    return () => window.removeEventListener('keydown', onKeyDown);
  }, [entries, select]);
}
