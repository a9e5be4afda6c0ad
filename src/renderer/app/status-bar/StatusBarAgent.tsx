/*
 * Types the agent's pushed status out, character by character, until the user dismisses it. The
 * label for assistive technology carries the whole message from the first character on.
 */
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { AgentStatus } from '../../../shared/agent-status.ts';
import { StatusBarOverlay } from '../../components/StatusBarOverlay.tsx';
import { vandrelBridge } from '../../lib/bridge.ts';
import { usePushedState } from '../../lib/use-pushed-state.ts';
import { useTypedOut } from './use-typed-out.ts';

const TYPE_MS = 18;

const agentStatus = {
  name: 'agent status',
  read: () => vandrelBridge().mcp.agentStatus.get(),
  follow: (onChange: (status: AgentStatus | null) => void) => vandrelBridge().mcp.agentStatus.onChanged(onChange),
};

export function StatusBarAgent() {
  const { t } = useTranslation();
  const status = usePushedState<AgentStatus | null>(agentStatus, null);
  const [dismissed, setDismissed] = useState<AgentStatus | null>(null);
  // Compared by identity and not by text: another status object shows again, even with the same
  // words.
  const message = status && status !== dismissed ? `${status.prefix}: ${status.message}` : null;
  const typed = useTypedOut(message, TYPE_MS);
  if (!typed) return null;

  const dismiss = () => {
    // Hides the message at once, without waiting for the clearing on the other side of the bridge,
    // whose failure is ignored.
    setDismissed(status);
    vandrelBridge()
      .mcp.agentStatus.clear()
      .catch(() => {});
  };
  return (
    <StatusBarOverlay
      title={t('status.agent.dismiss')}
      label={t('status.agent.ariaLabel', { message })}
      onDismiss={dismiss}
    >
      {typed}
    </StatusBarOverlay>
  );
}
