/*
 * Loads both entities of a comparison tab and shows the comparison once both and the config are
 * there. Each side has its own lookup, and header, failure notice, body and tab names all read
 * from these two. Until both have loaded, the header already names them and the space below tells
 * why nothing is shown.
 */
import { useEffect } from 'react';
import type { WorkspaceTab } from '../../../../shared/ipc-contracts/workspace.ts';
import { ExternalConnectionNotice } from '../../../components/ExternalConnectionNotice.tsx';
import { PlaceholderBars } from '../../../components/PlaceholderBars.tsx';
import { PageLayout } from '../../../components/page/PageLayout.tsx';
import { useActiveConnection, useConnectionSchemaConfig } from '../../../connection/active-connection.ts';
import { useExplorationWorkspace } from '../../workspace/ExplorationWorkspaceProvider.tsx';
import { compareKey } from '../../workspace/workspace-state.ts';
import { EntityFailure } from '../EntityFailure.tsx';
import { UnknownEntity } from '../UnknownEntity.tsx';
import { CompareBody } from './CompareBody.tsx';
import { CompareHeader } from './CompareHeader.tsx';
import { useCompareHeaderMenu } from './menus/use-compare-header-menu.tsx';
import { type ComparedLookup, useComparedEntity } from './use-compared-entity.ts';

type CompareTab = Extract<WorkspaceTab, { kind: 'compare' }>;

export function CompareTabView({ tab }: { tab: CompareTab }) {
  const { leftId, rightId } = tab;
  const connection = useActiveConnection();
  const config = useConnectionSchemaConfig();
  const a = useComparedEntity(leftId, tab.leftName);
  const b = useComparedEntity(rightId, tab.rightName);
  useNamesInTab(tab, a, b);
  // Fetches both sides anew, whichever of them changed or failed.
  const refresh = () => {
    a.lookup.refetch();
    b.lookup.refetch();
  };
  const { action, dialog } = useCompareHeaderMenu({ sides: [a, b], onRefresh: refresh });
  // Has to stay below the hooks, which must run in each render, connected or not.
  if (connection.kind === 'none') return null;
  return (
    <PageLayout header={<CompareHeader sides={[a, b]} action={action} />}>
      <ExternalConnectionNotice />
      <EntityFailure lookups={[a.lookup, b.lookup]} />
      {config && a.loaded && b.loaded ? (
        <CompareBody a={a.loaded} b={b.loaded} config={config} compareKey={compareKey(leftId, rightId)} />
      ) : (
        connection.ready && <WhyNotLoaded a={a} b={b} />
      )}
      {dialog}
    </PageLayout>
  );
}

/**
 * The order of the tests matters. If A is missing while B is still being fetched, the bars stay
 * until B is done. After an error nothing is added, as EntityFailure already got both lookups.
 * Where both are missing, A is the one named.
 */
function WhyNotLoaded({ a, b }: { a: ComparedLookup; b: ComparedLookup }) {
  const missing = [a, b].find(({ isMissing }) => isMissing);
  if (a.lookup.fetching || b.lookup.fetching || !missing) return <PlaceholderBars />;
  if (a.lookup.error ?? b.lookup.error) return null;
  return <UnknownEntity entityId={missing.id} recordId={missing.recordId} />;
}

/** The tab strip, and the tab when it is opened the next time, call both by their newest names. */
function useNamesInTab({ id, leftName, rightName }: CompareTab, a: ComparedLookup, b: ComparedLookup): void {
  const { updateTab } = useExplorationWorkspace();
  // Waits for both sides, so that a name known before loading doesn't overwrite the one in the
  // tab.
  const isLoaded = a.loaded !== null && b.loaded !== null;
  useEffect(() => {
    // Without this comparison each update of the tab would lead to another. Once the tab has the
    // new names, the effect does nothing.
    if (isLoaded && (a.name !== leftName || b.name !== rightName))
      updateTab(id, { leftName: a.name, rightName: b.name });
  }, [isLoaded, id, a.name, b.name, leftName, rightName, updateTab]);
}
