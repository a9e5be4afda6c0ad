import { between, type Motion, type Random } from './minigame.ts';

export interface Catch {
  /** The entity's; null for an invented one. */
  readonly id: string | null;
  /** How many records it has. */
  readonly size: number;
  /** Null until it is known. */
  label: string | null;
}

export const TIER_ORDER = ['calm', 'mixed', 'dart', 'legendary'] as const;
export type Tier = (typeof TIER_ORDER)[number];

/** The larger an entity, the harder it fights. */
export function tierOf({ size }: Pick<Catch, 'size'>): Tier {
  if (size >= 50) return 'legendary';
  if (size >= 10) return 'dart';
  return size >= 3 ? 'mixed' : 'calm';
}

export const TIER_BEHAVIOUR: Record<Tier, { readonly difficulty: number; readonly motion: Motion }> = {
  calm: { difficulty: 15, motion: 'smooth' },
  mixed: { difficulty: 40, motion: 'mixed' },
  dart: { difficulty: 62, motion: 'dart' },
  legendary: { difficulty: 82, motion: 'dart' },
};

const invented = (label: string, size: number): Catch => ({ id: null, size, label });

/** What swims in the pond while there is no data. */
export const INVENTED: readonly Catch[] = [
  invented('Old Boot', 1),
  invented('Lone Sock', 1),
  invented('Blank Row', 1),
  invented('Soggy Form', 2),
  invented('Twin Typo', 2),
  invented('Half a Name', 2),
  invented('Stray Comma', 3),
  invented('Rusty Key', 4),
  invented('Lost Umlaut', 5),
  invented('Muddy Zip Code', 7),
  invented('Jane Sample', 9),
  invented('Paper Trail', 11),
  invented('Test Tester', 12),
  invented('Tangled Net', 18),
  invented('Sunken Ledger', 33),
  invented('The Great Unknown', 99),
];

/**
 * A copy of one out of the pool. Its tier is drawn first: nearly all entities are small, and the large ones would hardly
 * ever bite.
 */
export function pickCatch(pool: readonly Catch[], random: Random): Catch {
  const byTier = Map.groupBy(pool, tierOf);
  const tiers = TIER_ORDER.filter((tier) => byTier.has(tier));
  const candidates = byTier.get(tiers[between(random, 0, tiers.length)]!) ?? INVENTED.slice(0, 1);
  return { ...candidates[between(random, 0, candidates.length)]! };
}
