/*
 * Defines the batch import tab with a fixed name and title. Its opener makes a new id on each call
 * and leaves out the use case when the profile gives none.
 */
import { Upload } from 'lucide-react';
import { asPreview, newTab, plainly, tabKind } from './tab-kind.ts';

export const batchImportTabs = tabKind('batch-import')({
  present: (_tab, t) => plainly(Upload, t('exploration.tabStrip.newImport'), t('exploration.tabStrip.newBatchImport')),
  openers: (opening) => ({
    openBatchImportTab: (preview?: boolean) =>
      opening.open({
        ...newTab('import'),
        kind: 'batch-import',
        ...(opening.useCaseId && { useCaseId: opening.useCaseId }),
        ...asPreview(preview),
      }),
  }),
});
