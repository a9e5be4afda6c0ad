import { useEffect, useRef } from 'react';
import { useActiveConnection } from '../connection/active-connection.ts';
import { useExternalConnection } from '../connection/ExternalConnectionProvider.tsx';
import { useSimpleUi } from '../providers/simple-ui/SimpleUiProvider.tsx';

/** Connects the only profile that there is to connect, once: who disconnects it later means it. */
export function SimpleUiConnection() {
  const { simple, connectableProfileIds } = useSimpleUi();
  const { connect } = useExternalConnection();
  const isAnythingConnected = useActiveConnection().kind !== 'none';
  const hasAsked = useRef(false);
  const [instanceId, another] = connectableProfileIds;

  useEffect(() => {
    if (!simple || !instanceId || another || isAnythingConnected || hasAsked.current) return;
    hasAsked.current = true;
    connect(instanceId).catch(() => {}); // the connection's state tells
  }, [simple, instanceId, another, isAnythingConnected, connect]);
  return null;
}
