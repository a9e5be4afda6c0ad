import type { AssessmentThresholds } from './assessment/decide-parts.ts';
import { type AutoResolveFilters, COHERENCE_TIERS, IMPACT_KINDS } from './run/scan.ts';

/** Every choice to reject at lies below every choice to keep at. */
export const KEEP_AT = [0.6, 0.7, 0.75, 0.8, 0.9];
export const REJECT_AT = [0.1, 0.2, 0.25, 0.3, 0.4];

/** The numbers as they are typed. */
export interface AutoResolveSettings extends AssessmentThresholds, Pick<AutoResolveFilters, 'impacts' | 'coherence'> {
  minSize: string;
  maxSize: string;
  maxCases: string;
}

export const DEFAULT_SETTINGS: AutoResolveSettings = {
  minSize: '',
  maxSize: '',
  maxCases: '20',
  impacts: IMPACT_KINDS,
  coherence: COHERENCE_TIERS,
  keepAt: 0.75,
  rejectAt: 0.25,
};

function parseCount(text: string): number | null {
  return /^\d+$/.test(text.trim()) ? Number(text) : null;
}

/** What isn't a number sets no bound. */
export function filtersOf({ minSize, maxSize, impacts, coherence }: AutoResolveSettings): AutoResolveFilters {
  return { minSize: parseCount(minSize), maxSize: parseCount(maxSize), impacts, coherence };
}

/** Infinity for no limit, null for what isn't one. */
export function maxCasesOf({ maxCases }: Pick<AutoResolveSettings, 'maxCases'>): number | null {
  return maxCases.trim() === '' ? Number.POSITIVE_INFINITY : parseCount(maxCases) || null;
}

export function isSizeInvalid({ minSize, maxSize }: Pick<AutoResolveFilters, 'minSize' | 'maxSize'>): boolean {
  return minSize !== null && maxSize !== null && minSize > maxSize;
}

export function canRun(settings: AutoResolveSettings): boolean {
  const { impacts, coherence } = settings;
  return (
    maxCasesOf(settings) !== null && !isSizeInvalid(filtersOf(settings)) && impacts.length > 0 && coherence.length > 0
  );
}
