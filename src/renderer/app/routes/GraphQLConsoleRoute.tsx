/*
 * Ties the GraphQL console to the workspace: an entity opened from the console is shown there,
 * marked 'graphql_console'.
 */
import { GraphQLConsolePage } from '../../features/graphql-console/GraphQLConsolePage.tsx';
import { useOpenAndShow } from '../../features/workspace/use-open-and-show.ts';

export function GraphQLConsoleRoute() {
  const openAndShow = useOpenAndShow();
  return (
    <GraphQLConsolePage onOpenEntity={(id) => openAndShow(({ openEntity }) => openEntity(id, 'graphql_console'))} />
  );
}
