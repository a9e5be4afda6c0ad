import type { DataExportOptions } from '../../../shared/ipc-contracts/export.ts';
import { StringSink } from './export-sinks.ts';
import type { ExportedDatasets } from './exported-datasets.ts';
import { localSource } from './local-source.ts';
import { writeExport } from './write-export.ts';

/** Every record of the datasets in one text. CSV that names the entities also tells how many records each has. */
export async function exportText(datasets: ExportedDatasets, options: DataExportOptions): Promise<string> {
  const sink = new StringSink();
  await writeExport(localSource(datasets), options, sink, { includeEntitySize: true });
  return sink.text();
}
