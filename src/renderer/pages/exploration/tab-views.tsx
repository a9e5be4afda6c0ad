import { type ComponentType, lazy } from 'react';
import type { WorkspaceTab } from '../../../shared/ipc-contracts/workspace.ts';
import { ExploreTabView } from '../../features/exploration/ExploreTabView.tsx';
import type { TabOf } from '../../features/workspace/kinds/tab-kind.ts';

type TabViews = { [Kind in WorkspaceTab['kind']]: ComponentType<{ tab: TabOf<Kind> }> };

function loaded<Props, Name extends string>(load: () => Promise<Record<Name, ComponentType<Props>>>, name: Name) {
  return lazy(async (): Promise<{ default: ComponentType<Props> }> => ({ default: (await load())[name] }));
}

/**
 * Who shows which kind of tab. Each view is loaded with the first tab that needs it, but for the search: the page without
 * tabs shows it too, and whoever types there goes on in the new tab without losing a key.
 */
export const TAB_VIEWS: TabViews = {
  entity: loaded(() => import('../../features/exploration/EntityTabView.tsx'), 'EntityTabView'),
  explore: ExploreTabView,
  compare: loaded(() => import('../../features/exploration/Compare/CompareTabView.tsx'), 'CompareTabView'),
  batch: loaded(() => import('../../features/datasets/detail/BatchTabView.tsx'), 'BatchTabView'),
  'batch-import': loaded(() => import('../../features/datasets/import/BatchImportTabView.tsx'), 'BatchImportTabView'),
  'sample-import': loaded(
    () => import('../../features/datasets/import/sample-import/SampleImportTabView.tsx'),
    'SampleImportTabView',
  ),
  data: loaded(() => import('../../features/datasets/DataTabView.tsx'), 'DataTabView'),
  'external-datasets': loaded(
    () => import('../../features/datasets/external/ExternalDatasetsTabView.tsx'),
    'ExternalDatasetsTabView',
  ),
  'batch-search': loaded(() => import('../../features/screening/BatchSearchTabView.tsx'), 'BatchSearchTabView'),
  screening: loaded(() => import('../../features/screening/ScreeningTabView.tsx'), 'ScreeningTabView'),
  review: loaded(() => import('../../features/review/ReviewTab/ReviewTabView.tsx'), 'ReviewTabView'),
};
