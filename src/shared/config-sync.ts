/** When a half of an instance's configuration was stored last. */
export interface SyncInfo {
  syncedAt: number;
  /** Null where the instance doesn't number its configurations. */
  version: number | null;
  /** The one that the instance runs, or its newest draft. */
  versionKind: 'deployed' | 'latest';
}

/** A half that was never stored is absent. */
export interface ConfigSync {
  rules?: SyncInfo;
  schema?: SyncInfo;
}
