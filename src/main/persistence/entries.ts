import type { ById } from '../settings.ts';

/** Keys come from the page and from files: "constructor" must not find what every object inherits. */
export function entryOf<T>(map: ById<T>, key: string): T | undefined {
  return Object.hasOwn(map, key) ? map[key] : undefined;
}

export function withEntry<T>(map: ById<T>, key: string, value: T): ById<T> {
  return { ...map, [key]: value };
}

export function withoutEntry<T>(map: ById<T>, key: string): ById<T> {
  return Object.fromEntries(Object.entries(map).filter(([other]) => other !== key));
}

/** Replaces the item of the same id where it stands; a new one goes to the end, or to the front of a newest-first list. */
export function upsertById<T extends { id: string }>(
  items: readonly T[],
  item: T,
  newAt: 'start' | 'end' = 'end',
): T[] {
  if (items.some(({ id }) => id === item.id)) return items.map((other) => (other.id === item.id ? item : other));
  return newAt === 'start' ? [item, ...items] : [...items, item];
}

export const isPositive = (size: unknown): size is number =>
  typeof size === 'number' && Number.isFinite(size) && size > 0;
