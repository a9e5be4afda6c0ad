/*
 * Sorts the parameters of a navigation into requests to the controllers of the views on the page
 * asked for. Table settings go through presetTable, which picks the members by the table's name
 * and files them under a table type and, for some tables, a scope. These types and scopes have to
 * stay the same as in page-state.ts, or agents could not read back what they set.
 */
import type { NavigationParams, SteeredTable } from '../../../shared/page-commands.ts';
import { vennDatasetsController } from '../../lib/steering/overlap-controllers.ts';
import {
  columnsController,
  filterKey,
  tableFilterController,
  tableSortController,
} from '../../lib/steering/table-controllers.ts';
import { requestEntityAttributes } from '../diagrams/EntityDiagrams/controllers.ts';
import { requestFingerprintAxes } from '../diagrams/FingerprintRadar/axes-controller.ts';
import { requestGqlConsole } from '../graphql-console/controller.ts';
import { compareKey } from '../workspace/workspace-state.ts';

/** Hands the views of a page what an agent wants to see in them: at once where they are shown, else when they are. */
export function requestPagePresets(params: NavigationParams, isExternal: boolean): void {
  const { entityId = '', batchId, compareWithEntityId = '', vennDatasets, fingerprintAxes } = params;
  switch (params.page) {
    case 'search':
      presetTable('result', 'search-results', params);
      break;
    case 'datasets':
      presetTable('entities', isExternal ? 'external-datasets-entities' : 'datasets-matched-entities', params);
      if (vennDatasets) vennDatasetsController.request(vennDatasets);
      break;
    case 'entity': {
      presetTable('record', 'exploration-records', params, entityId);
      presetTable('related', 'related-entities', params, entityId);
      const attributes = given(params, ['groupBy', 'colorBy']);
      // Without this check, a navigation that names no attributes would still send an empty
      // request.
      if (Object.keys(attributes).length > 0) requestEntityAttributes(entityId, attributes);
      if (fingerprintAxes) requestFingerprintAxes(entityId, fingerprintAxes);
      break;
    }
    case 'batch':
      presetTable('record', 'batch-history-records', params, batchId);
      break;
    case 'compare':
      presetTable('record', 'compare-records', params, compareKey(entityId, compareWithEntityId));
      break;
    case 'graphql_console': {
      // A lone runQuery is enough for a request: the preset is then { run: true }, without a
      // query.
      const preset = { ...given(params, ['query', 'variables']), ...(params.runQuery && { run: true }) };
      if (Object.keys(preset).length > 0) requestGqlConsole(preset);
    }
  }
}

function presetTable(name: SteeredTable, tableType: string, params: NavigationParams, scopeId?: string): void {
  // The scope narrows filter and order to one entity, batch or pair. Columns are requested by
  // table type alone, without the scope.
  const key = filterKey(tableType, scopeId);
  const forNext = name === 'result'; // each search opens a tab of its own
  // For 'record' this reads recordColumns, recordFilter and recordSort.
  const {
    [`${name}Columns` as const]: columns,
    [`${name}Filter` as const]: filter,
    [`${name}Sort` as const]: sort,
  } = params;
  if (columns !== undefined) columnsController.request(tableType, columns);
  // A null filter is passed over just like a missing one.
  if (filter !== undefined && filter !== null) tableFilterController.request(key, filter, { forNext });
  // The default comes first, so a direction given in sort replaces 'asc'.
  if (sort) tableSortController.request(key, { dir: 'asc', ...sort }, { forNext });
}

/** What is left out must not take the place of what was asked for before. */
function given<Name extends keyof NavigationParams>(
  params: NavigationParams,
  names: readonly Name[],
): Pick<NavigationParams, Name> {
  // Only undefined counts as left out; null stays in.
  const members = names.filter((name) => params[name] !== undefined).map((name) => [name, params[name]]);
  return Object.fromEntries(members);
}
