/*
 * Shows and steers the server that agents connect to. The state is read once and then followed
 * through usePushedState; the switch and the port field only send requests, and their effect is
 * seen when the next state is pushed. Failed requests are swallowed, so the controls go on showing
 * the last state. Status, port and command are drawn only while the server is enabled.
 */
import { Check, Copy } from 'lucide-react';
import { type KeyboardEvent, useId, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { portSchema } from '../../../shared/ipc-contracts/common.ts';
import type { McpState } from '../../../shared/mcp-state.ts';
import { Card } from '../../components/Card.tsx';
import { Button } from '../../components/ui/Button.tsx';
import { Input } from '../../components/ui/Input.tsx';
import { SwitchRow } from '../../components/ui/Switch.tsx';
import { vandrelBridge } from '../../lib/bridge.ts';
import { useCopied } from '../../lib/use-copied.ts';
import { usePushedState } from '../../lib/use-pushed-state.ts';
import './McpCard.css';

/**
 * Kept outside the component, so that the hook gets the same object at each render.
 */
const mcpState = {
  name: 'server for agents',
  read: () => vandrelBridge().mcp.getState(),
  follow: (onChange: (state: McpState) => void) => vandrelBridge().mcp.onChanged(onChange),
};

/**
 * A status without an entry gets no tone. The tone "bad" also decides whether the error text is
 * shown, so a new failing status needs an entry here.
 */
const TONES: { [status in McpState['status']]?: 'good' | 'bad' } = {
  running: 'good',
  'port-conflict': 'bad',
  error: 'bad',
};

/** The server through which agents use the program. What is shown is always what the main process says. */
export function McpCard() {
  const { t } = useTranslation();
  const state = usePushedState<McpState | null>(mcpState, null);
  // Until the first state is there, no card is drawn, rather than a switch in a guessed position.
  if (!state) return null;
  const { enabled, status, error } = state;
  return (
    <Card title={t('preferences.mcp.title')}>
      <SwitchRow
        label={t('preferences.mcp.label')}
        description={t('preferences.mcp.body')}
        checked={enabled}
        onClick={() =>
          vandrelBridge()
            .mcp.setEnabled(!enabled)
            .catch(() => {})
        }
      />
      {enabled && (
        <>
          <hr />
          <div className="vr-mcp-status">
            <span className="vr-setting-state" data-tone={TONES[status]} role="status">
              {t(`preferences.mcp.status.${status}`)}
            </span>
            <PortField state={state} />
          </div>
          {TONES[status] === 'bad' && error && <p className="vr-setting-trouble">{error}</p>}
          <ConnectCommand port={state.port} />
          <p className="vr-mcp-hint">{t('preferences.mcp.security')}</p>
        </>
      )}
    </Card>
  );
}

/**
 * Holds a draft of the port and sends it when the field loses the focus. Enter only blurs the
 * field, so both ways go through commit once.
 */
function PortField({ state }: { state: McpState }) {
  const { t } = useTranslation();
  const id = useId();
  // Typed over one state; the next one that comes replaces it.
  const [typed, setTyped] = useState<{ text: string; over: McpState } | null>(null);
  // Compared by identity: if 3200 is typed over a state with port 3100 and a new state object
  // arrives, the field shows that state's port, even when it is 3100 again.
  const text = typed?.over === state ? typed.text : String(state.port);

  // The text was fixed at render time, so dropping the draft first doesn't lose it. From then on
  // the field shows the port of the state, whatever becomes of the request.
  const commit = () => {
    setTyped(null);
    // An emptied field gives NaN, which the schema refuses like a port out of range. The unchanged
    // port is not sent either.
    const port = Number.parseInt(text, 10);
    if (!portSchema.safeParse(port).success || port === state.port) return;
    vandrelBridge()
      .mcp.setPort(port)
      .catch(() => {});
  };
  return (
    <div className="vr-mcp-port">
      <label htmlFor={id}>{t('preferences.mcp.port')}</label>
      <Input
        id={id}
        type="number"
        min={portSchema.minValue!}
        max={portSchema.maxValue!}
        value={text}
        onChange={(event) => setTyped({ text: event.target.value, over: state })}
        onBlur={commit}
        onKeyDown={(event: KeyboardEvent<HTMLInputElement>) => event.key === 'Enter' && event.currentTarget.blur()}
      />
    </div>
  );
}

/** What registers the server with an agent. */
function ConnectCommand({ port }: { port: number }) {
  const { t } = useTranslation();
  const { copied, copy } = useCopied();
  // Built from the port of the state and not from the draft, so it changes only when a new state
  // arrives.
  const command = `claude mcp add --transport http vandrel-amblet http://127.0.0.1:${port}/mcp`;
  const Icon = copied ? Check : Copy;
  return (
    <>
      <p className="vr-mcp-hint">{t('preferences.mcp.connectHint')}</p>
      <div className="vr-mcp-command">
        <code>{command}</code>
        <Button variant="outline" size="sm" onClick={() => copy(command)}>
          <Icon aria-hidden />
          {t(copied ? 'preferences.mcp.copied' : 'preferences.mcp.copy')}
        </Button>
      </div>
    </>
  );
}
