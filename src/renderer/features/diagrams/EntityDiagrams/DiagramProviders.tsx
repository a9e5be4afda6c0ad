/*
 * Puts a card's diagrams and panels inside two nested React contexts, one for the match selection
 * and one for the cluster health overlay, so that neither value is handed down through props.
 */
import type { ReactNode } from 'react';
import { type ClusterHealthOverlay, ClusterHealthProvider } from '../ClusterHealth/context.ts';
import { MatchExplainerProvider, type MatchExplainerSelection } from '../MatchExplainer/context.ts';

/** Hands the diagrams of one card what they share. */
export function DiagramProviders({
  match,
  health,
  children,
}: {
  match: MatchExplainerSelection;
  health: ClusterHealthOverlay;
  children: ReactNode;
}) {
  return (
    <MatchExplainerProvider value={match}>
      <ClusterHealthProvider value={health}>{children}</ClusterHealthProvider>
    </MatchExplainerProvider>
  );
}
