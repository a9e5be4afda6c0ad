/*
 * Derives a page name from the path and the active workspace tab and reports it as a page view.
 */
import { useLocation } from '@tanstack/react-router';
import { useEffect } from 'react';
import { useExplorationWorkspace } from '../features/workspace/ExplorationWorkspaceProvider.tsx';
import { derivePageName } from '../lib/page-name.ts';
import { track } from '../lib/track.ts';

/** Counts a visit whenever the name of the page changes. */
export function AnalyticsHost() {
  const path = useLocation({ select: ({ pathname }) => pathname });
  const { activeTab } = useExplorationWorkspace();
  const page = derivePageName(path, activeTab);
  // Depends on the name alone: two paths with the same name count once.
  useEffect(() => track('Page Viewed', { page }), [page]);
  return null;
}
