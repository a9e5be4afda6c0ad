import type { DataExportOptions } from '../../../shared/ipc-contracts/export.ts';
import { DataExportError } from '../../data-export-error.ts';
import { StringSink } from './export-sinks.ts';
import type { ExportedDatasets } from './exported-datasets.ts';
import { localSource } from './local-source.ts';
import { writeExport } from './write-export.ts';

/** Every record of the datasets in one text. CSV that names the entities also tells how many records each has. */
export async function exportText(datasets: ExportedDatasets, options: DataExportOptions): Promise<string> {
  const sink = new StringSink();
  const { skippedRecords } = await writeExport(localSource(datasets), options, sink, { includeEntitySize: true });
  // A text can't tell that it isn't whole.
  if (skippedRecords > 0) throw new DataExportError('unknown', `${skippedRecords} records are lost or damaged.`);
  return sink.text();
}
