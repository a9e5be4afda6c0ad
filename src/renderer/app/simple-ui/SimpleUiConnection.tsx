import { useEffect, useRef } from 'react';
import { useActiveConnection } from '../../lib/active-connection.ts';
import { useExternalConnection } from '../ExternalConnectionProvider.tsx';
import type { SimpleUiDecision } from './simple-ui-decision.ts';

/** Connects the only profile that there is to connect, once: who disconnects it later means it. */
export function SimpleUiConnection({ decision }: { decision: SimpleUiDecision }) {
  const { connect } = useExternalConnection();
  const isAnythingConnected = useActiveConnection().kind !== 'none';
  const hasAsked = useRef(false);
  const [instanceId, another] = decision.connectableProfileIds;

  useEffect(() => {
    if (!decision.simple || !instanceId || another || isAnythingConnected || hasAsked.current) return;
    hasAsked.current = true;
    connect(instanceId).catch(() => {}); // the connection's state tells
  }, [decision.simple, instanceId, another, isAnythingConnected, connect]);
  return null;
}
