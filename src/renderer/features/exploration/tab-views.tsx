import { type ComponentType, lazy } from 'react';
import type { WorkspaceTab } from '../../../shared/ipc-contracts/workspace.ts';
import { ComingTab } from './ComingTab.tsx';
import { ExploreTabView } from './ExploreTabView.tsx';

type TabOf<Kind extends WorkspaceTab['kind']> = Extract<WorkspaceTab, { kind: Kind }>;
type TabViews = { [Kind in WorkspaceTab['kind']]: ComponentType<{ tab: TabOf<Kind> }> };

const Dataset = lazy(async () => ({
  default: (await import('../batch-dedup/dataset-detail/BatchTabView.tsx')).BatchTabView,
}));

const Datasets = lazy(async () => ({ default: (await import('./DataTabView.tsx')).DataTabView }));
const BatchImport = lazy(async () => ({
  default: (await import('../batch-dedup/BatchImportTabView.tsx')).BatchImportTabView,
}));
const SampleImport = lazy(async () => ({
  default: (await import('../batch-dedup/sample-import/SampleImportTabView.tsx')).SampleImportTabView,
}));

/**
 * Who shows which kind of tab. Each view is loaded with the first tab that needs it, but for the search: the page without
 * tabs shows it too, and whoever types there goes on in the new tab without losing a key.
 */
export const TAB_VIEWS: TabViews = {
  entity: lazy(async () => ({ default: (await import('./EntityTabView.tsx')).EntityTabView })),
  explore: ExploreTabView,
  compare: lazy(async () => ({ default: (await import('./Compare/CompareTabView.tsx')).CompareTabView })),
  batch: Dataset,
  'batch-import': BatchImport,
  'sample-import': SampleImport,
  data: Datasets,
  'external-datasets': ComingTab,
  'batch-search': lazy(async () => ({
    default: (await import('../batch-search/BatchSearchTabView.tsx')).BatchSearchTabView,
  })),
  screening: lazy(async () => ({
    default: (await import('../batch-search/ScreeningTabView.tsx')).ScreeningTabView,
  })),
  review: lazy(async () => ({ default: (await import('./ReviewTab/ReviewTabView.tsx')).ReviewTabView })),
};
