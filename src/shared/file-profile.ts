import type { ColumnKind } from './column-profile/column-kind.ts';
import type { ColumnProfile } from './column-profile/column-profile.ts';
import type { MatchMode } from './column-profile/filter-chip.ts';

/** What is known of a data file before anything of it is imported. */
export interface FileProfile {
  filePath: string;
  /** Empty for a file without a header or without rows. */
  columns: string[];
  /** The first rows that pass the filters, by column. */
  preview: Record<string, string>[];
  /** The rows that pass the filters, of those that were profiled. */
  totalRows: number;
  truncatedAt100k: boolean;
  sizeBytes: number;
  profiles: Record<string, ColumnProfile & { kind: ColumnKind; match: MatchMode }>;
}
