import { useNavigate } from '@tanstack/react-router';
import { type ReactNode, useCallback } from 'react';
import { AccountChip } from '../../components/account-chip/AccountChip.tsx';
import { EntryRow } from './EntryRow.tsx';
import { LogoBlock } from './LogoBlock.tsx';
import { PreferencesLink } from './PreferencesLink.tsx';
import './Sidebar.css';
import { NUMBER_KEYS, type SidebarEntry } from './sidebar-entry.ts';
import { useNumberKeys } from './use-number-keys.ts';

/** The left column of the window. `context` stands above the entries and says what the user is working on. */
export function Sidebar({ context, entries }: { context?: ReactNode; entries: readonly SidebarEntry[] }) {
  const navigate = useNavigate();
  const select = useCallback(
    (entry: SidebarEntry) => {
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
