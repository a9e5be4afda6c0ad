/*
 * Settles who a review decision is recorded for. A signed-in account comes first and the
 * installation's own id second; `agentActor` then wraps such an actor when an assistant acts for
 * it.
 */
import { useQuery } from '@tanstack/react-query';
import { useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import { useAuth } from '../account/AuthProvider.tsx';
import { vandrelBridge } from '../lib/bridge.ts';
import type { ReviewActor } from './engine.ts';

/** In whose name this installation decides; null until that is known. */
export function useReviewActor(): ReviewActor | null {
  const { t } = useTranslation();
  const { account, resolved } = useAuth();
  const { data: installationId } = useQuery({
    queryKey: ['installation-id'],
    queryFn: async () => {
      try {
        return await vandrelBridge().review.installationId();
      } catch (error) {
        console.error('Failed to read the installation id:', error);
        // Thrown on, so that the query counts as failed and its data stays undefined; without an
        // account the actor then remains null.
        throw error;
      }
    },
    retry: false,
    staleTime: Number.POSITIVE_INFINITY,
  });
  const computerName = t('review.actor.thisComputer');
  return useMemo(() => {
    // Before the sign-in is settled, a missing account may still turn up, and the installation
    // must not stand in for it.
    if (!resolved) return null;
    if (account?.email) return { kind: 'HUMAN', id: `account:${account.email}`, name: account.name || account.email };
    return installationId ? { kind: 'HUMAN', id: `local:${installationId}`, name: computerName } : null;
  }, [resolved, account, installationId, computerName]);
}

/** An assistant that decides for someone: both are named. */
export function agentActor(modelName: string, initiator: ReviewActor): ReviewActor {
  const name = modelName.trim() || 'AI agent';
  // "GPT 4.1 (mini)" becomes `gpt-4-1-mini-` and then loses the hyphen at its end; "***" shrinks
  // to nothing, and the id uses `agent`.
  const slug = name
    .toLowerCase()
    .replace(/[^a-z0-9]+/g, '-')
    .replace(/^-|-$/g, '');
  return { kind: 'AGENT', id: `agent:${slug || 'agent'}/${initiator.id}`, name: `${name} (${initiator.name})` };
}
