export type DataExportPhase = 'preparing' | 'writing' | 'done' | 'canceled' | 'failed';

export type DataExportPlanReason =
  'unmanaged' | 'not-deployed' | 'not-connected' | 'connection-lost' | 'analytics-disabled' | 'query-failed';

/** Whether something can be exported, and how much there is. */
export type DataExportPlan =
  | {
      available: true;
      /** Null when it can't be known before. */
      recordCount: number | null;
      /** Null for an instance, which has none. */
      datasetCount: number | null;
    }
  | { available: false; reason: DataExportPlanReason };

export interface DataExportResult {
  /** The paths of the finished files in the order of writing. */
  files: readonly string[];
  recordsWritten: number;
  /** The limit left records out. */
  truncated: boolean;
  /** Rows of an instance that nobody can read. */
  skippedRecords: number;
}

export type DataExportErrorCode =
  'already-running' | 'unmanaged' | 'not-connected' | 'connection-lost' | 'canceled' | 'unknown';

export interface DataExportProgress {
  runId: string;
  phase: DataExportPhase;
  recordsWritten: number;
  /** Null when it can't be known before. */
  totalRecords: number | null;
  /** The files that are finished. */
  files: readonly string[];
  /** The path that the file being written will have. */
  currentFile: string | null;
  /** How far an instance's query is, while the export prepares. */
  queryState?: 'QUEUED' | 'RUNNING';
  error?: { code: DataExportErrorCode; detail: string };
}
