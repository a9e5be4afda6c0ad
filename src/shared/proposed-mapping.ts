import { autoMap } from './auto-map.ts';
import { cellOf, type FileProfile, type FileRow } from './file-profile.ts';
import type { ColumnMapping } from './ipc-contracts/common.ts';
import type { SchemaConfig } from './use-cases.ts';

export type MappingMode = 'import' | 'search';

/** The record's own key in the engine: whoever sends it again replaces the record. */
export const RECORD_KEY = 'id';

const UUID = /^[0-9a-f]{8}(-[0-9a-f]{4}){3}-[0-9a-f]{12}$/i;

type SeenFile = Pick<FileProfile, 'columns' | 'preview'> & Partial<Pick<FileProfile, 'profiles'>>;

/** So many cells tell what a column holds. */
const SAMPLES = 200;

/** What the columns of a file feed as long as nobody says otherwise: in the window, for agents, wherever it goes. */
export function proposedMapping(
  file: SeenFile,
  config: Pick<SchemaConfig, 'fields'>,
  mode: MappingMode,
): ColumnMapping {
  const { columns, preview, profiles } = file;
  const samples = Object.fromEntries(columns.map((column) => [column, samplesOf(preview, column)]));
  const mapping = autoMap(columns, config, { fullName: true, samples });
  if (mode === 'search') return mapping;

  // Most lists count from 1: the people of the next one would take the place of these.
  const isKey = (column: string) => {
    const { valid = 0, distinct = 0 } = profiles?.[column] ?? {};
    return distinct === valid && samples[column]!.length > 0 && samples[column]!.every((cell) => UUID.test(cell));
  };
  const targets = Object.entries(mapping).map(([column, field]) => [
    column,
    field === RECORD_KEY && !isKey(column) ? '' : field,
  ]);
  return Object.fromEntries(targets);
}

function samplesOf(rows: readonly FileRow[], column: string): string[] {
  const samples: string[] = [];
  for (const row of rows) {
    const cell = cellOf(row, column).trim();
    if (cell !== '' && samples.push(cell) === SAMPLES) break;
  }
  return samples;
}
