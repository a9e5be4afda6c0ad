import type { InstanceMetrics } from '../../../shared/saas-account.ts';
import type { ActiveConnection } from '../../connection/active-connection.ts';
import { type DatasetsByProfile, liveRecords } from '../../datasets/capacity.ts';
import { ruleColor } from '../../lib/palette.ts';

/** What was read of the connection; null until it is there. */
export interface HomeReads {
  recentEntityId: string | null;
  /** Of the active local profile. */
  entities: number | null;
  datasets: DatasetsByProfile | null;
  metrics: InstanceMetrics | null;
}

/** What the page tells of the connection. Counts are null while they aren't known. */
export interface HomeFacts {
  /** Decides what the page says and offers first. A profile counts as filled once it has an entity to show. */
  situation: 'none' | 'empty' | 'filled' | 'external';
  records: number | null;
  entities: number | null;
  datasets: number;
  /** The share of records that turned out to be duplicates. */
  dedupePercentage: number | null;
  /** Why nothing can be looked up yet: the key of its text. */
  lock: string | null;
}

export function homeFacts(connection: ActiveConnection, reads: HomeReads): HomeFacts {
  const unknown = { records: null, entities: null, datasets: 0, dedupePercentage: null };
  const needsData = 'home.actionCard.lockNeedsData';
  if (connection.kind === 'none') {
    return { ...unknown, situation: 'none', records: 0, entities: 0, lock: needsData };
  }
  if (connection.kind === 'external') {
    const { records = null, entities = null } = reads.metrics ?? {};
    const lock = connection.status === 'failed' ? 'external.badgeFailed' : 'home.actionCard.lockConnecting';
    return { ...unknown, situation: 'external', records, entities, lock: connection.ready ? null : lock };
  }
  const { id, useCaseId } = connection.profile;
  const datasets = reads.datasets?.get(id)?.filter((dataset) => dataset.useCaseId === useCaseId);
  const records = datasets ? liveRecords(datasets) : null;
  // The engine's entities are counted a little after its records came.
  const entities = records && reads.entities === 0 ? null : reads.entities;
  return {
    situation: reads.recentEntityId ? 'filled' : 'empty',
    records,
    entities,
    datasets: datasets?.length ?? 0,
    dedupePercentage:
      records && entities !== null ? Math.max(0, Math.round((100 * (records - entities)) / records)) : null,
    lock: reads.recentEntityId ? null : needsData,
  };
}

/** One profile's part of the installation's capacity. */
export interface CapacitySegment {
  id: string;
  name: string;
  records: number;
  color: string;
}

/** Every dataset takes room, also one of another kind than its profile has now. */
export function capacitySegments(
  profiles: readonly { id: string; name: string }[],
  datasets: DatasetsByProfile | null,
): CapacitySegment[] {
  return profiles
    .map(({ id, name }) => ({ id, name, records: liveRecords(datasets?.get(id) ?? []), color: ruleColor(id) }))
    .filter(({ records }) => records > 0);
}
