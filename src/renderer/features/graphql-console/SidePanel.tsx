import { BookOpen, Star } from 'lucide-react';
import { type KeyboardEvent, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { IntrospectionSource } from './introspection.ts';
import { Library } from './Library.tsx';
import { PaneTabs } from './PaneTabs.tsx';
import { SchemaDocs } from './SchemaDocs.tsx';
import './SidePanel.css';
import type { Console } from './use-console.ts';

/** As in the stylesheet. */
const isRail = () => window.matchMedia('(max-width: 1079px)').matches;

/** Examples, saved queries and history, or the schema. In a narrow window it opens over the query, until a pick. */
export function SidePanel({ console: gql, source }: { console: Console; source: IntrospectionSource | null }) {
  const { t } = useTranslation();
  const [tab, setTab] = useState<'library' | 'schema'>('library');
  const [isOpen, setIsOpen] = useState(false);
  const thenClose =
    <Value,>(pick: (value: Value) => void) =>
    (value: Value) => {
      pick(value);
      setIsOpen(false);
    };
  const onKeyDown = (event: KeyboardEvent) => {
    if (event.key === 'Escape' && !event.defaultPrevented) setIsOpen(false);
  };

  return (
    <aside className="gql-pane gql-side" data-open={isOpen || undefined} onKeyDown={onKeyDown}>
      <header>
        <PaneTabs
          value={tab}
          onSelect={(next) => {
            setTab(next);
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
