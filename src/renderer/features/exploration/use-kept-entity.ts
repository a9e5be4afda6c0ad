import { replaceEqualDeep } from '@tanstack/react-query';
import { useState } from 'react';
import type { Entity } from '../../../shared/record-fields.ts';
import type { EntityLookup } from './use-entity-lookup.ts';

/**
 * The entity to show while it is read again: the one that was there. What comes back unchanged stays the same object,
 * since diagrams and tables are made anew for every other one.
 */
export function useKeptEntity(entityId: string, { entity, fetching }: EntityLookup): Entity | null {
  const [last, setLast] = useState({ read: entity, kept: entity });
  if (last.read === entity) return last.kept;
  if (!entity && fetching && last.kept?.id === entityId) return last.kept;
  const kept = replaceEqualDeep(last.kept, entity);
  setLast({ read: entity, kept });
  return kept;
}
