import { type SettingsStore, settingsStore } from '../store.ts';
import { batchSettings } from './batches.ts';
import { consoleSettings } from './console.ts';
import { diagramSettings } from './diagrams.ts';
import { preferenceSettings } from './preferences.ts';
import { profileSettings } from './profiles.ts';
import { recentSettings } from './recents.ts';
import { removedConnectionSettings } from './removed-connection.ts';
import { reviewLockSettings } from './review-locks.ts';
import { tableLayoutSettings } from './table-layouts.ts';
import { templateSettings } from './templates.ts';
import { workspaceSettings } from './workspaces.ts';

/**
 * Every operation reads its key whole, builds the new value beside it and stores it; callers check what they pass in.
 * Where an operation takes a `key`, that is the storage key of a connection.
 */
export const createPersistence = (store: () => SettingsStore) => ({
  ...profileSettings(store),
  ...preferenceSettings(store),
  ...batchSettings(store),
  ...workspaceSettings(store),
  ...recentSettings(store),
  ...templateSettings(store),
  ...reviewLockSettings(store),
  ...tableLayoutSettings(store),
  ...diagramSettings(store),
  ...consoleSettings(store),
  ...removedConnectionSettings(store),
});

/** The one way to the program's settings file. */
export const persistence = createPersistence(settingsStore);
