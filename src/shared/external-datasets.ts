/** How far the list of all entities of a cloud instance is. */
export interface DatasetsStatus {
  /** Null when there is no list yet. */
  instanceId: string | null;
  phase: 'idle' | 'checking' | 'running' | 'downloading' | 'ready' | 'failed' | 'analytics-disabled';
  /** The entities in the list, once it is there. */
  totalCount: number | null;
}

interface EntityListRow {
  entityId: string;
  /** How many records it has. */
  size: number;
}

export interface EntityListPage {
  offset: number;
  dir: 'asc' | 'desc';
  rows: EntityListRow[];
  totalCount: number;
  hasMore: boolean;
}
