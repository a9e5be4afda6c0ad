import type { DevToolsSession } from './devtools-connection.ts';

export interface BridgeHandlers {
  /** Answers a call of the page; what it throws rejects the call with its message. */
  handle(channel: string, args: unknown[]): Promise<unknown>;
  /** Takes what the page sends without waiting for an answer. */
  receive(channel: string, payload: unknown): void;
}

export interface BridgeOptions extends BridgeHandlers {
  origin: string;
  /** The main frame of the window: no other is heard. */
  frameId: string;
  preload: string;
}

/** The main process's end of the way to the page. */
export interface BridgeTransport {
  send(event: string, payload: unknown): void;
}

export async function openBridge(page: DevToolsSession, options: BridgeOptions): Promise<BridgeTransport> {
  let contextId: number | undefined;
  page.on('Runtime.executionContextCreated', ({ context }) => {
    const { frameId, isDefault } = context.auxData ?? {};
    if (context.origin === options.origin && frameId === options.frameId && isDefault) contextId = context.id;
  });
  page.on('Runtime.executionContextDestroyed', ({ executionContextId }) => {
    if (executionContextId === contextId) contextId = undefined;
  });
  page.on('Runtime.executionContextsCleared', () => {
    contextId = undefined;
  });

  const tell = (to: number, message: unknown[]) => {
    const expression = `vandrelPort.receive(${JSON.stringify(JSON.stringify(message))})`;
    // A page that has left needs no message any more.
    page.send('Runtime.evaluate', { expression, contextId: to, silent: true }).catch(() => {});
  };

  page.on('Runtime.bindingCalled', async ({ name, payload, executionContextId }) => {
    if (name !== 'vandrelSend' || executionContextId !== contextId) return;
    const { id, channel, args } = JSON.parse(payload);
    if (id === undefined) return options.receive(channel, args[0]);
    try {
      tell(executionContextId, ['answer', id, await options.handle(channel, args)]);
    } catch (error) {
      tell(executionContextId, ['failure', id, error instanceof Error ? error.message : String(error)]);
    }
  });

  await Promise.all([
    page.send('Runtime.enable'),
    page.send('Runtime.addBinding', { name: 'vandrelSend' }),
    page.send('Page.addScriptToEvaluateOnNewDocument', {
      source: `(() => { if (window !== window.top || location.origin !== ${JSON.stringify(options.origin)}) return;\n${options.preload}\n})()`,
    }),
  ]);
  return {
    send(event, payload) {
      if (contextId !== undefined) tell(contextId, ['event', event, payload]);
    },
  };
}
