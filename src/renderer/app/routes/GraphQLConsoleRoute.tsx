import { useOpenAndShow } from '../../features/exploration/workspace/use-open-and-show.ts';
import { GraphQLConsolePage } from '../../features/graphql-console/GraphQLConsolePage.tsx';

export function GraphQLConsoleRoute() {
  const openAndShow = useOpenAndShow();
  return (
    <GraphQLConsolePage onOpenEntity={(id) => openAndShow(({ openEntity }) => openEntity(id, 'graphql_console'))} />
  );
}
