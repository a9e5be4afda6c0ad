import type { StyleSpecification } from 'maplibre-gl';

/** The main process answers below it with what the tile service has: the page itself reaches no other server. */
const TILES = new URL('/.dud/t/', location.href).href;

/** The service's map, or null without a service, without a network, or for an answer that is no map. */
export async function readBaseMap(signal: AbortSignal): Promise<StyleSpecification | null> {
  try {
    const answer = await fetch(`${TILES}styles/positron`, { signal });
    if (!answer.ok) return null;
    const style: StyleSpecification = await answer.json();
    return Array.isArray(style.layers) && typeof style.sources === 'object' ? style : null;
  } catch {
    return null;
  }
}

/** A style names its tiles, glyphs and pictures by the service's own addresses. */
export function throughMainProcess(address: string): string {
  const { protocol, origin, href } = new URL(address, location.href);
  return /^https?:$/.test(protocol) && origin !== location.origin ? TILES + href.slice(origin.length + 1) : address;
}
