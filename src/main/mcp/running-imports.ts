import { t } from '../i18n.ts';
import { persistence } from '../persistence/index.ts';
import { connectionInfo } from '../services/connection.ts';

/**
 * The note of an answer with all records of a dataset, or of a whole profile (the active one by default), while some are
 * still to come. To be asked before they are read: the import may end meanwhile.
 */
export function importNote(profileId: string | undefined, batchId?: string): string | undefined {
  const id = profileId ?? connectionInfo().profileId;
  const isRunning = (id === null ? [] : persistence.listBatches(id)).some(
    (batch) => batch.importState === 'running' && (batchId === undefined || batch.id === batchId),
  );
  return isRunning ? t('profiles.export.importRunning') : undefined;
}
