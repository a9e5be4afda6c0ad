import { type SettingsStore, settingsStore } from '../store.ts';
import { batchSettings } from './batches.ts';
import { preferenceSettings } from './preferences.ts';
import { profileSettings } from './profiles.ts';
import { viewStateSettings } from './view-state.ts';

/** Every operation reads its key whole, builds the new value beside it and stores it; callers check what they pass in. */
export const createPersistence = (store: () => SettingsStore) => ({
  ...profileSettings(store),
  ...preferenceSettings(store),
  ...batchSettings(store),
  ...viewStateSettings(store),
});

/** The one way to the program's settings file. */
export const persistence = createPersistence(settingsStore);
