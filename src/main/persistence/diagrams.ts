/*
 * Reads and stores three settings of diagrams: heights by diagram id, and axes and the filter
 * switch by connection key. Reading allows for a missing or malformed value and falls back to a
 * default.
 */
import { isObject } from '../../shared/is-object.ts';
import type { ById } from '../settings.ts';
import type { SettingsStore } from '../store.ts';
import { entryOf, isPositive, withEntry, withoutEntry } from './entries.ts';

/** What diagrams show and how tall they are. */
export const diagramSettings = (store: () => SettingsStore) => {
  const getDiagramHeights = (): ById<number> => {
    const heights = store().get('diagramHeights');
    return isObject(heights) ? heights : {};
  };

  return {
    getDiagramHeights,
    // Gives back the whole map. A height that isn't a positive finite number, such as null or 0,
    // removes the entry; 412.6 is stored as 413.
    setDiagramHeight(diagramId: string, height: number | null): ById<number> {
      const others = withoutEntry(getDiagramHeights(), diagramId);
      const heights = isPositive(height) ? withEntry(others, diagramId, Math.round(height)) : others;
      store().set('diagramHeights', heights);
      return heights;
    },

    getFingerprintAxes(key: string): string[] | null {
      const axes = entryOf(store().get('fingerprintAxes'), key);
      return Array.isArray(axes) ? axes : null;
    },
    setFingerprintAxes(key: string, axes: string[]): string[] {
      store().set('fingerprintAxes', withEntry(store().get('fingerprintAxes'), key, axes));
      return axes;
    },

    // On unless false itself is stored, so a connection without an entry has the filter applied.
    getApplyFilterToDiagrams: (key: string) => entryOf(store().get('applyFilterToDiagrams'), key) !== false,
    setApplyFilterToDiagrams(key: string, applies: boolean): boolean {
      store().set('applyFilterToDiagrams', withEntry(store().get('applyFilterToDiagrams'), key, applies));
      return applies;
    },
  };
};
