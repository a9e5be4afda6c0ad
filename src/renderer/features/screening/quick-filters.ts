import type { FilterChip } from '../../../shared/column-profile.ts';
import { isQuickFilterOn, withQuickChip } from '../../components/rich-table/filter-changes.ts';
import type { QuickFilter } from '../../components/rich-table/props.ts';

type Filter = Pick<QuickFilter, 'field' | 'op' | 'value' | 'match'>;
type Chips = readonly FilterChip[];

/** Rows that hit several entities. */
export const MULTI_ENTITY_FILTER: Filter = { field: 'entities', op: '>=', value: '2', match: 'num' };
/** Rows of a run that differ from the run before. */
export const CHANGED_FILTER: Filter = { field: 'change', op: '!=', value: 'unchanged' };

export const withStatusPicked = (chips: Chips, status: string): Chips =>
  withQuickChip(chips, { field: 'status', value: status });

/** The rows of one entity: whether they hit others too doesn't matter any more. */
export function withEntityPicked(chips: Chips, entityId: string): Chips {
  const entity: Filter = { field: 'entity', value: entityId, match: 'token' };
  const isPicked = isQuickFilterOn(chips, entity);
  const hidesOthers = !isPicked && isQuickFilterOn(chips, MULTI_ENTITY_FILTER);
  return withQuickChip(hidesOthers ? withQuickChip(chips, MULTI_ENTITY_FILTER) : chips, entity);
}
