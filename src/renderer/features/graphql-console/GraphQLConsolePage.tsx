/*
 * Lays out the console page: a toolbar above the side panel, the query pane and the response pane.
 * One console object from useConsole goes whole to each of them, so they work on the same state
 * and do not talk to each other. The page itself derives the introspection source from the target,
 * hands it to the side panel, and gives the schema found through it to the query pane.
 */
import { Play } from 'lucide-react';
import { useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import { ExternalConnectionNotice } from '../../components/ExternalConnectionNotice.tsx';
import { Badge } from '../../components/ui/Badge.tsx';
import { Button } from '../../components/ui/Button.tsx';
import { Spinner } from '../../components/ui/Spinner.tsx';
import './GraphQLConsolePage.css';
import { useSchemaIntrospection } from './introspection.ts';
import { QueryPane } from './QueryPane.tsx';
import { ResponsePane } from './ResponsePane.tsx';
import { SidePanel } from './SidePanel.tsx';
import { type Console, useConsole } from './use-console.ts';

export function GraphQLConsolePage({ onOpenEntity }: { onOpenEntity: (id: string) => void }) {
  const gql = useConsole();
  const { ready, cacheKey, run, kind } = gql.target;
  // Null until the target is ready and has a cache key. Memoised so that the object keeps its
  // identity for as long as its parts do.
  const source = useMemo(() => (ready && cacheKey !== null ? { cacheKey, run } : null), [ready, cacheKey, run]);
  // The query pane gets the schema only while source is set, whatever the index holds; otherwise
  // it gets null.
  const { data: index } = useSchemaIntrospection(source);
  return (
    <section className="gql" aria-label="Vandrel Amblet · GraphQL console">
      <Toolbar console={gql} />
      {kind === 'external' && !ready && <ExternalConnectionNotice />}
      <div className="gql-panes">
        <SidePanel console={gql} source={source} />
        <QueryPane console={gql} schema={(source && index?.graphqlSchema) ?? null} />
        <ResponsePane console={gql} onOpenEntity={onOpenEntity} />
      </div>
    </section>
  );
}

function Toolbar({ console: { operation, target, running, run } }: { console: Console }) {
  const { t } = useTranslation();
  const { ready, kind, endpointUrl } = target;
  // Readiness is asked first, so an external target that is not ready gives noInstance and not
  // endpointExternal.
  const hint = !ready ? 'noInstance' : kind === 'external' ? 'endpointExternal' : 'endpointActive';
  return (
    <header className="gql-toolbar">
      <Badge variant={operation.kind === 'mutation' ? 'warning' : 'secondary'}>{operation.kind}</Badge>
      <h1 className="vr-cut" title={operation.name}>
        {operation.name}
      </h1>
      <span className="gql-endpoint" data-offline={!ready || undefined} title={t(`gqlConsole.toolbar.${hint}`)}>
        <b>POST</b>
        <span className="vr-cut">{endpointUrl ?? t('gqlConsole.toolbar.instanceNotRunning')}</span>
      </span>
      {/* A disabled button would lose the focus with each run. */}
      <Button size="sm" disabled={!ready} aria-disabled={running !== null} onClick={run}>
        {running ? <Spinner /> : <Play aria-hidden />}
        {t(`gqlConsole.toolbar.${running ? 'running' : 'run'}`)}
      </Button>
    </header>
  );
}
