/*
 * Gives the page its four ways out as plain callbacks. Three of them hand useOpenAndShow a
 * function that picks one opener and asks it for a preview; the console is reached by a route
 * change alone.
 */
import { useNavigate } from '@tanstack/react-router';
import { useOpenAndShow } from '../../features/workspace/use-open-and-show.ts';

/** Where the page leads: its tabs are previews. */
export function useHomeMoves() {
  const navigate = useNavigate();
  const openAndShow = useOpenAndShow();
  return {
    lookUp: () => openAndShow(({ openExploreTab }) => openExploreTab({ preview: true })),
    exploreDatasets: () => openAndShow(({ openDatasetsTab }) => openDatasetsTab(true)),
    upload: () => openAndShow(({ openBatchImportTab }) => openBatchImportTab(true)),
    openConsole: () => void navigate({ to: '/graphql-console' }),
  };
}

export type HomeMoves = ReturnType<typeof useHomeMoves>;
