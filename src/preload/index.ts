import type { BridgeOutline } from '../shared/channels.ts';
import { buildBridge } from './bridge.ts';
import { openTransport } from './bridge-transport.ts';

/** Put in by the build: the table that it comes from would bring its schemas into every page. */
declare const BRIDGE_OUTLINE: BridgeOutline;

Object.defineProperty(window, 'vandrel', { value: buildBridge(BRIDGE_OUTLINE, openTransport()) });
