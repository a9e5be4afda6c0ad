/*
 * Maps the page's batch calls onto the batches service and onto the loaders for batch detail and
 * overlap. Handlers that take a request object unpack it into positional arguments, with the
 * profile first; the others are passed on as they are.
 */
import {
  clearBatches,
  entityRecords,
  listDatasets,
  projectSavedBatch,
  removeBatchById,
  reserveRecords,
  saveBatch,
} from '../services/batches.ts';
import { loadBatchDetail, loadOverlapIndex } from '../vandrel/datasets/batch-reads.ts';
import type { Registry } from './registry.ts';

export function registerBatchesHandlers({ handle }: Registry): void {
  handle('batches.list', listDatasets);
  handle('batches.save', saveBatch);
  handle('batches.reserve', reserveRecords);
  handle('batches.project', ({ profileId, batchId }) => projectSavedBatch(profileId, batchId));
  handle('batches.loadDetail', ({ profileId, batchId }) => loadBatchDetail(profileId, batchId));
  handle('batches.loadOverlapIndex', loadOverlapIndex);
  handle('batches.loadEntityRecords', ({ profileId, entityIds }) => entityRecords(profileId, entityIds));
  handle('batches.remove', ({ profileId, batchId }) => removeBatchById(profileId, batchId));
  handle('batches.clear', clearBatches);
}
