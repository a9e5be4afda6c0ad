import type { Bridge } from '../../shared/channels.ts';

declare global {
  interface Window {
    /** Placed there by the bridge script, before the page's own code runs. */
    readonly vandrel?: Bridge;
  }
}

/** The page's one way into the main process. */
export function vandrelBridge(): Bridge {
  const bridge = globalThis.window?.vandrel;
  if (!bridge) {
    throw new Error(
      'window.vandrel is not exposed. The page must run inside the desktop application, with the bridge script loaded.',
    );
  }
  return bridge;
}
