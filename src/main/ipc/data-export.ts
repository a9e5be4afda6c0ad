/*
 * Plans, starts and cancels data exports, and exports all datasets as CSV under a name of the
 * batches area.
 */
import { cancelDataExport, startDataExport } from '../services/data-export/file-export.ts';
import { exportAllDatasetsCsv, planDataExport } from '../services/data-export/run-data-export.ts';
import type { Registry } from './registry.ts';

export function registerDataExportHandlers({ handle }: Registry): void {
  handle('dataExport.plan', planDataExport);
  handle('dataExport.start', startDataExport);
  handle('dataExport.cancel', (runId) => {
    // Whatever the service returns is dropped; the page gets null.
    cancelDataExport(runId);
    return null;
  });
  handle('batches.exportAll', exportAllDatasetsCsv);
}
