/** A diagram card on the page that an agent may ask a picture of. */
export type CaptureTarget = {
  /** The diagram or view that the card shows now. */
  mode: string;
  /** The card's element, until it leaves the page. */
  getEl: () => HTMLElement | null;
} & (
  | { kind: 'entity'; entityId: string }
  /** The ids of both sides, joined by "+". */
  | { kind: 'compare'; compareKey: string }
  | { kind: 'overlap' }
);

const targets = new Set<CaptureTarget>();

/** For as long as the card shows this; the returned function takes it back. */
export function registerCaptureTarget(target: CaptureTarget): () => void {
  targets.add(target);
  return () => void targets.delete(target);
}

function find(matches: (target: CaptureTarget) => boolean): CaptureTarget | undefined {
  return [...targets].find(matches);
}

export function findEntityTarget(entityId: string, mode: string): CaptureTarget | undefined {
  return find((target) => target.kind === 'entity' && target.entityId === entityId && target.mode === mode);
}

export function findCompareTarget(compareKey: string, mode: string): CaptureTarget | undefined {
  return find((target) => target.kind === 'compare' && target.compareKey === compareKey && target.mode === mode);
}

export function findOverlapTarget(mode: string): CaptureTarget | undefined {
  return find((target) => target.kind === 'overlap' && target.mode === mode);
}

/** Tells an agent what it could have asked for. */
export function describeVisibleTargets(): string {
  const shown: Record<CaptureTarget['kind'], string[]> = { entity: [], overlap: [], compare: [] };
  for (const target of targets) {
    if (target.kind === 'overlap') shown.overlap.push(target.mode);
    else shown[target.kind].push(`${target.kind === 'entity' ? target.entityId : target.compareKey} (${target.mode})`);
  }
  const parts = Object.entries(shown)
    .filter(([, names]) => names.length > 0)
    .map(([kind, names]) => `${kind} diagrams: ${names.join(', ')}`);
  return parts.join('; ') || 'none';
}
