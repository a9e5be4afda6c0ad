import type { ById } from '../settings.ts';
import type { SettingsStore } from '../store.ts';
import type { KeysOf } from './connection-lists.ts';
import { withoutEntry } from './entries.ts';

/** Goes with a connection's profile or instance. Field roles and golden fields stay: they hang on the instance itself. */
const CLEARED_WITH_CONNECTION = [
  'recents',
  'reviewLocks',
  'recentEntities',
  'openEntities',
  'workspaces',
  'profileStats',
  'fingerprintAxes',
  'tableColumnsHidden',
  'tableColumnWidths',
  'tableColumnOrder',
  'tableAddedColumns',
  'applyFilterToDiagrams',
  'gqlSavedQueries',
  'gqlHistory',
] as const satisfies KeysOf<ById<unknown>>[];

export const removedConnectionSettings = (store: () => SettingsStore) => ({
  /** Forgets all that was remembered for a connection that is being removed. */
  clearProfileData(key: string): void {
    for (const name of CLEARED_WITH_CONNECTION) {
      const entries: ById<unknown> = store().get(name);
      if (Object.hasOwn(entries, key)) store().set(name, withoutEntry(entries, key) as never);
    }
    const templates = store().get('mappingTemplates');
    const others = templates.filter((template) => template.useCaseId !== key);
    if (others.length < templates.length) store().set('mappingTemplates', others);
  },
});
