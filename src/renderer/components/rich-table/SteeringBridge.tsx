/*
 * Connects a table's filter and sort to the steering hooks under the table's key, handing each the
 * current value and a setter. The hooks sit in small components because a hook can't be called
 * conditionally, whereas a component can be left out: this is how the filter is steered either as
 * chips or as text.
 */
import { useExprFilterSteering, useSortSteering, useStringFilterSteering } from '../../lib/steering/table-steering.ts';
import { useWorkspaceTab } from '../../lib/workspace-tab.ts';
import { chipToExpression } from './filter-changes.ts';
import type { TableSteering } from './props.ts';
import type { TableState } from './use-table-state.ts';

export interface SteeringBridgeProps
  extends Pick<
    TableState<never>,
    'query' | 'setQuery' | 'chips' | 'replaceFilters' | 'sortKey' | 'sortDir' | 'setSort'
  > {
  steering: TableSteering;
}

/** Lets agents read and set what a table is filtered and sorted by. Draws nothing. */
export function SteeringBridge({ steering, chips, replaceFilters, query, setQuery, ...sort }: SteeringBridgeProps) {
  const { key, filter, sortKeys } = steering;
  // Several tabs may have a table of one key: only the one in front is meant.
  const isInFront = useWorkspaceTab()?.active ?? true;
  // Leaving out the children unmounts them, and their hooks with them, until the tab is in front
  // again.
  if (!isInFront) return null;
  return (
    <>
      {filter === 'expressions' ? (
        <ChipSteering steeringKey={key} chips={chips} replaceFilters={replaceFilters} />
      ) : (
        <TextSteering steeringKey={key} query={query} setQuery={setQuery} />
      )}
      <SortSteering steeringKey={key} sortKeys={sortKeys} {...sort} />
    </>
  );
}

type OfTable<Names extends keyof SteeringBridgeProps> = Pick<SteeringBridgeProps, Names> & { steeringKey: string };

function ChipSteering({ steeringKey, chips, replaceFilters }: OfTable<'chips' | 'replaceFilters'>) {
  useExprFilterSteering(steeringKey, replaceFilters, chips.map(chipToExpression));
  return null;
}

function TextSteering({ steeringKey, query, setQuery }: OfTable<'query' | 'setQuery'>) {
  useStringFilterSteering(steeringKey, query, setQuery);
  return null;
}

type SortSteeringProps = OfTable<'sortKey' | 'sortDir' | 'setSort'> & Pick<TableSteering, 'sortKeys'>;

export function SortSteering({ steeringKey, sortKeys = {}, sortKey, sortDir, setSort }: SortSteeringProps) {
  // Looks up the agents' name for the sorted column: with `{ risk: 'fingerprint' }`, `fingerprint`
  // is told as `risk`, `name` as itself, and no sort as an empty string.
  const name = Object.keys(sortKeys).find((agentName) => sortKeys[agentName] === sortKey) ?? sortKey ?? '';
  // `hasOwn`, because a plain lookup of a key such as `constructor` would find what every object
  // inherits.
  useSortSteering(steeringKey, ({ key, dir }) => setSort(Object.hasOwn(sortKeys, key) ? sortKeys[key]! : key, dir), {
    key: name,
    dir: sortDir,
  });
  return null;
}
