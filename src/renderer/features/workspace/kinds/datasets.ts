/*
 * Defines two kinds of tab that look the same in the strip: the datasets of a local profile and
 * those of an external instance. One opener picks between them by the connection at the time of
 * the call, and both go through openOne.
 */
import type { TFunction } from 'i18next';
import { Layers } from 'lucide-react';
import { asPreview, newTab, plainly, type TabOpening, tabKind } from './tab-kind.ts';

const present = (_tab: unknown, t: TFunction) =>
  plainly(Layers, t('exploration.tabStrip.datasets'), t('exploration.tabStrip.importedDatasets'));

/**
 * The tab needs a use case, so person stands in when no local profile gives one.
 */
const openDataTab = (opening: TabOpening, preview?: boolean) =>
  opening.openOne({
    ...newTab('data'),
    kind: 'data',
    useCaseId: opening.useCaseId ?? 'person',
    ...asPreview(preview),
  });

function openExternalDatasetsTab(opening: TabOpening, preview?: boolean): string {
  const { connection } = opening;
  // Without an external connection that has an instance there is no instanceId to store, so
  // nothing opens and the result is an empty string.
  if (connection.kind !== 'external' || !connection.instance) return '';
  return opening.openOne({
    ...newTab('external-datasets'),
    kind: 'external-datasets',
    instanceId: connection.instance.instanceId,
    ...asPreview(preview),
  });
}

/** The datasets of a local profile. */
export const dataTabs = tabKind('data')({
  present,
  openers: (opening) => ({
    openDataTab: (preview?: boolean) => openDataTab(opening, preview),
    /** The datasets of whatever is connected. */
    openDatasetsTab: (preview?: boolean) =>
      (opening.connection.kind === 'external' ? openExternalDatasetsTab : openDataTab)(opening, preview),
  }),
});

export const externalDatasetsTabs = tabKind('external-datasets')({
  present,
  openers: (opening) => ({
    openExternalDatasetsTab: (preview?: boolean) => openExternalDatasetsTab(opening, preview),
  }),
});
