/*
 * Lays out the left column of the window and makes its entries work by pointer and by number key.
 * EntryRow deals with the click, while useNumberKeys gets the same entries and calls `select`.
 */
import { useNavigate } from '@tanstack/react-router';
import { ChevronLeft } from 'lucide-react';
import { type ReactNode, useCallback } from 'react';
import { useTranslation } from 'react-i18next';
import { AccountChip } from '../../components/account-chip/AccountChip.tsx';
import { EntryRow } from './EntryRow.tsx';
import { LogoBlock } from './LogoBlock.tsx';
import { PreferencesLink } from './PreferencesLink.tsx';
import './Sidebar.css';
import { NUMBER_KEYS, type SidebarEntry } from './sidebar-entry.ts';
import { useNumberKeys } from './use-number-keys.ts';

export interface SidebarProps {
  /** Stands above the entries and says what the user is working on. */
  context?: ReactNode;
  /**
   * Position decides the key: the first entry gets the first of NUMBER_KEYS, and one past their
   * end gets undefined, so EntryRow shows none.
   */
  entries: readonly SidebarEntry[];
  /** Offers the way back from the half of the window that isn't the main one. */
  backToMain?: () => void;
}

/** The left column of the window. */
export function Sidebar({ context, entries, backToMain }: SidebarProps) {
  const { t } = useTranslation();
  const navigate = useNavigate();
  // Kept stable across renders, as it is handed to useNumberKeys.
  const select = useCallback(
    (entry: SidebarEntry) => {
      // The browser stops a click on a disabled button, but a number key doesn't go through the
      // button, so it is checked here.
      if (entry.disabled) return;
      if (entry.onSelect) entry.onSelect();
      else void navigate({ to: entry.to });
    },
    [navigate],
  );
  useNumberKeys(entries, select);

  return (
    <div className="vr-sidebar">
      <LogoBlock />
      {backToMain && (
        <button type="button" className="vr-sidebar-back" onClick={backToMain}>
          <ChevronLeft aria-hidden />
          {t('nav.backToAmblet')}
        </button>
      )}
      {context}
      <nav className="vr-sidebar-entries">
        {entries.map((entry, at) => (
          <EntryRow key={entry.id} entry={entry} numberKey={NUMBER_KEYS[at]} />
        ))}
      </nav>
      <div className="vr-sidebar-foot">
        <AccountChip />
        <PreferencesLink />
      </div>
    </div>
  );
}
