import type { EntityEngine } from '../../shared/entity-engine.ts';
import { vandrelBridge } from '../lib/bridge.ts';

/** Reaches an instance through the main process, for as long as that one is connected. */
export function createExternalEntityEngine(instanceId: string): EntityEngine {
  const { external } = vandrelBridge();
  return {
    search: (params, { page, pageSize, searchRules }) =>
      external.search({ instanceId, params, page, pageSize, ...(searchRules && { searchRules }) }),
    async count(params) {
      return (await external.search({ instanceId, params, page: 1, pageSize: 1 })).totalCount ?? undefined;
    },
    entity: (id) => external.entity(id, instanceId),
    entityByRecord: (recordId) => external.entityByRecord(recordId, instanceId),
  };
}
