import type { EntityEngine, SearchOptions, SearchPage, SearchParams } from '../../shared/entity-engine.ts';
import { vandrelBridge } from '../lib/bridge.ts';

/** Reaches the connected instance through the main process. One that can't page answers everything at once. */
export function createExternalEntityEngine({ canPage }: { canPage: boolean }): EntityEngine {
  const { external } = vandrelBridge();
  const search = async (params: SearchParams, { signal: _, ...options }: SearchOptions) =>
    (await external.search({ params, ...options })) as SearchPage;
  return {
    async search(params, options) {
      const found = await search(params, options);
      return canPage ? found : { ...found, totalCount: found.entities.length };
    },
    async count(params) {
      return (await search(params, { page: 1, pageSize: 1 })).totalCount ?? undefined;
    },
    entity: (id) => external.entity(id),
    entityByRecord: (recordId) => external.entityByRecord(recordId),
  };
}
