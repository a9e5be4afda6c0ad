import { isObject } from '../../../shared/is-object.ts';
import { vennDatasetsController } from '../../lib/steering/overlap-controllers.ts';
import {
  columnsController,
  filterKey,
  type TableFilter,
  type TableSort,
  tableFilterController,
  tableSortController,
} from '../../lib/steering/table-controllers.ts';
import { requestEntityAttributes } from '../diagrams/EntityDiagrams/controllers.ts';
import { requestFingerprintAxes } from '../diagrams/FingerprintRadar/axes-controller.ts';
import { requestGqlConsole } from '../graphql-console/controller.ts';
import { compareKey } from '../workspace/workspace-state.ts';
import { type CommandParams, textOf } from './command-context.ts';

/**
 * Hands the views of a page what an agent wants to see in them: at once where they are shown, else when they are. What
 * makes no sense is left out.
 */
export function requestPagePresets(page: string, params: CommandParams, isExternal: boolean): void {
  const entityId = textOf(params.entityId);
  switch (page) {
    case 'search':
      presetTable('result', 'search-results', params);
      break;
    case 'datasets':
      presetTable('entities', isExternal ? 'external-datasets-entities' : 'datasets-matched-entities', params);
      if (Array.isArray(params.vennDatasets)) vennDatasetsController.request(params.vennDatasets);
      break;
    case 'entity': {
      presetTable('record', 'exploration-records', params, entityId);
      presetTable('related', 'related-entities', params, entityId);
      const attributes = textsOf(params, ['groupBy', 'colorBy']);
      if (Object.keys(attributes).length > 0) requestEntityAttributes(entityId, attributes);
      if (Array.isArray(params.fingerprintAxes)) requestFingerprintAxes(entityId, params.fingerprintAxes);
      break;
    }
    case 'batch':
      presetTable('record', 'batch-history-records', params, textOf(params.batchId));
      break;
    case 'compare':
      presetTable('record', 'compare-records', params, compareKey(entityId, textOf(params.compareWithEntityId)));
      break;
    case 'graphql_console': {
      const preset = { ...textsOf(params, ['query', 'variables']), ...(params.runQuery === true && { run: true }) };
      if (Object.keys(preset).length > 0) requestGqlConsole(preset);
    }
  }
}

/** The tables of records take expressions as their filter, the others a text. */
function presetTable(
  name: 'record' | 'related' | 'entities' | 'result',
  tableType: string,
  params: CommandParams,
  scopeId?: string,
): void {
  const key = filterKey(tableType, scopeId);
  const forNext = name === 'result'; // each search opens a tab of its own
  const [columns, filter] = [params[`${name}Columns`], params[`${name}Filter`]];
  if (columns !== undefined) columnsController.request(tableType, Array.isArray(columns) ? columns : null);
  if (typeof filter === 'string' || (name === 'record' && Array.isArray(filter))) {
    tableFilterController.request(key, filter as TableFilter, { forNext });
  }
  const sort = asSortPreset(params[`${name}Sort`]);
  if (sort) tableSortController.request(key, sort, { forNext });
}

function asSortPreset(value: unknown): TableSort | undefined {
  if (!isObject(value) || typeof value.key !== 'string' || value.key === '') return undefined;
  return { key: value.key, dir: value.dir === 'desc' ? 'desc' : 'asc' };
}

function textsOf<Name extends string>(params: CommandParams, names: readonly Name[]): { [name in Name]?: string } {
  const given = names.filter((name) => typeof params[name] === 'string');
  return Object.fromEntries(given.map((name) => [name, params[name]])) as { [name in Name]?: string };
}
