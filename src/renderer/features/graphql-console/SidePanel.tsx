/*
 * Shows the library or the schema docs under two tabs, and in a narrow window opens over the page.
 * One state says which tab is shown, another whether the panel is open, which goes out as
 * data-open. Picking a query or a run goes to the console and then closes the panel, while
 * renaming and deleting leave it open for more of the same.
 */
import { BookOpen, Star } from 'lucide-react';
import { useEffect, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { IntrospectionSource } from './introspection.ts';
import { Library } from './Library.tsx';
import { PaneTabs } from './PaneTabs.tsx';
import { SchemaDocs } from './SchemaDocs.tsx';
import './SidePanel.css';
import type { Console } from './use-console.ts';

/** As in the stylesheet. */
const isRail = () => window.matchMedia('(max-width: 1079px)').matches;

/** Examples, saved queries and history, or the schema. In a narrow window it opens over the query, until a pick or a press elsewhere. */
export function SidePanel({ console: gql, source }: { console: Console; source: IntrospectionSource | null }) {
  const { t } = useTranslation();
  const [tab, setTab] = useState<'library' | 'schema'>('library');
  const [isOpen, setIsOpen] = useState(false);
  // Wraps the two picks, whose values differ in type, hence the type parameter.
  const thenClose =
    <Value,>(pick: (value: Value) => void) =>
    (value: Value) => {
      pick(value);
      setIsOpen(false);
    };
  const panel = useRef<HTMLElement>(null);
  useEffect(() => {
    if (!isOpen) return;
    // Serves directly as the listener options, since addEventListener reads its signal property;
    // one abort then removes the listeners together.
    const listeners = new AbortController();
    const closeFromElsewhere = ({ target }: Event) => {
      // Without this test a press on the open tab would close the panel at pointerdown and open it
      // again at the click.
      if (!panel.current?.contains(target as Node)) setIsOpen(false);
    };
    document.addEventListener('pointerdown', closeFromElsewhere, listeners);
    // Covers focus that leaves by keyboard, where no pointer is pressed.
    document.addEventListener('focusin', closeFromElsewhere, listeners);
    // An Escape that the rename field has used for itself arrives with its default prevented and
    // leaves the panel open.
    document.addEventListener(
      'keydown',
      (event) => event.key === 'Escape' && !event.defaultPrevented && setIsOpen(false),
      listeners,
    );
    return () => listeners.abort();
  }, [isOpen]);

  return (
    <aside ref={panel} className="gql-pane gql-side" data-open={isOpen || undefined}>
      <header>
        <PaneTabs
          value={tab}
          onSelect={(next) => {
            setTab(next);
            // In a narrow window another tab opens the panel and the current one toggles it; in a
            // wide one the flag becomes false. Both tab and isOpen are still the values of this
            // render, so the setTab above does not disturb the comparison.
            setIsOpen(isRail() && (next !== tab || !isOpen));
          }}
          tabs={[
            { value: 'library', label: t('gqlConsole.tabs.library'), icon: Star },
            { value: 'schema', label: t('gqlConsole.tabs.schema'), icon: BookOpen },
          ]}
        />
      </header>
      <div className="gql-side-content">
        {tab === 'schema' ? (
          <SchemaDocs source={source} />
        ) : (
          <Library
            activeId={gql.activeId}
            onPick={thenClose(gql.pickSample)}
            samples={gql.samples}
            saved={gql.library.saved}
            onRename={gql.library.rename}
            onDeleteSaved={gql.removeSaved}
            history={gql.library.history}
            activeHid={gql.activeHid}
            onPickRun={thenClose(gql.pickRun)}
            onDeleteRun={gql.removeRun}
            onClearHistory={gql.clearHistory}
          />
        )}
      </div>
    </aside>
  );
}
