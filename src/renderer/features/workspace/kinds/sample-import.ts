/*
 * Defines the sample data tab, opened through openOne and always given a use case: the local
 * profile's, or else person.
 */
import { Upload } from 'lucide-react';
import { newTab, plainly, tabKind } from './tab-kind.ts';

export const sampleImportTabs = tabKind('sample-import')({
  present: (_tab, t) =>
    plainly(Upload, t('exploration.tabStrip.sampleData'), t('exploration.tabStrip.importingSampleData')),
  openers: (opening) => ({
    openSampleImportTab: () =>
      opening.openOne({
        ...newTab('sample-import'),
        kind: 'sample-import',
        useCaseId: opening.useCaseId ?? 'person',
      }),
  }),
});
