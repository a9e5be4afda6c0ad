/*
 * Serves the page's calls to external instances: search, review, raw GraphQL, imports, field
 * mappings, datasets and unmanaged profiles. Calls that work on one instance look it up by
 * instanceId first, through connectedInstanceEngine or externalConnection.connected, and then pass
 * the engine or target on. An import runs inside asRunningImport, which supplies an abort signal,
 * while its progress goes out by broadcast. Most other calls go directly to a service or to
 * persistence.
 */
import type { ExternalImportProgress } from '../../shared/ipc-contracts/external.ts';
import { broadcast } from '../broadcast.ts';
import { readConfigSync } from '../external/config-sync.ts';
import { externalConnection } from '../external/external-connection.ts';
import { reviewAtInstance } from '../external/review.ts';
import { asRunningImport, importsOfAccount } from '../external/running-imports.ts';
import { submitRecords } from '../external/submit-records.ts';
import { instanceGraphqlRaw } from '../external/transport.ts';
import { fileReader } from '../file-reader/file-reader.ts';
import { persistence } from '../persistence/index.ts';
import { secretsAvailable } from '../secrets/secret-store.ts';
import { connectedInstanceEngine } from '../services/engine-access/entity-engine.ts';
import { connectExternalInstance, resyncInstanceConfigs } from '../services/external.ts';
import {
  getExternalFieldRoles,
  getExternalGoldenFields,
  setExternalFieldRoles,
  setExternalGoldenFields,
} from '../services/external-mapping.ts';
import {
  createUnmanagedProfile,
  removeUnmanagedProfile,
  testUnmanagedConnection,
  updateUnmanagedProfile,
} from '../services/unmanaged.ts';
import type { Registry } from './registry.ts';

export function registerExternalHandlers({ handle }: Registry): void {
  // The method is passed without its object, as are several below, so it has to work without a
  // receiver.
  handle('external.getState', externalConnection.getState);
  handle('external.connect', connectExternalInstance);
  handle('external.disconnect', externalConnection.disconnect);
  // The defaults fill in only for undefined: a search without paging asks for page 1 with 20
  // entries, but a page of 0 reaches the engine as 0.
  handle('external.search', ({ instanceId, params, page = 1, pageSize = 20, searchRules }) =>
    connectedInstanceEngine(instanceId).search(params, { page, pageSize, searchRules }),
  );
  handle('external.entity', (id, instanceId) => connectedInstanceEngine(instanceId).entity(id));
  handle('external.entityByRecord', (recordId, instanceId) =>
    connectedInstanceEngine(instanceId).entityByRecord(recordId),
  );
  handle('external.review', (request) => {
    const { target, schema } = externalConnection.connected(request.instanceId);
    return reviewAtInstance(target, schema, request);
  });
  // The instanceId picks the connection and is left out of the body handed to the transport.
  handle('external.graphql', ({ instanceId, ...body }) =>
    instanceGraphqlRaw(externalConnection.connected(instanceId).target, body),
  );
  handle('external.submit', async ({ file, ...request }) => {
    // Looked up before the import is registered or a file is read, so a failing lookup stops the
    // call early.
    const { target, schema, instance } = externalConnection.connected(request.instanceId);
    const tell = (progress: ExternalImportProgress) => broadcast('external.onImportProgress', progress);
    return asRunningImport(instance, async (signal) => {
      // Records come from the named file, parsed with its column mapping, or else from the request
      // itself.
      const { records } = file
        ? await fileReader.ask('parseIdentifiedRecords', file.path, file.columnMapping)
        : request;
      // The parser is not given the signal. An abort during parsing therefore takes effect here,
      // before submitRecords is called.
      signal.throwIfAborted();
      // The records come last in the spread and so replace those of the request; file was split
      // off above and does not travel along.
      return submitRecords(target, schema, { ...request, records }, tell, { signal });
    });
  });
  handle('external.importsOfAccount', importsOfAccount);
  handle('external.resyncConfigs', resyncInstanceConfigs);
  handle('external.getConfigSync', readConfigSync);
  handle('external.getFieldRoles', getExternalFieldRoles);
  handle('external.setFieldRoles', ({ instanceId, roles }) => setExternalFieldRoles(instanceId, roles));
  handle('external.getGoldenFields', getExternalGoldenFields);
  handle('external.setGoldenFields', ({ instanceId, selection }) => setExternalGoldenFields(instanceId, selection));
  handle('external.secretsAvailable', secretsAvailable);
  handle('external.datasets.status', externalConnection.datasetsStatus);
  // Only a literal true forces a run. Missing options count as false.
  handle('external.datasets.run', (options) => externalConnection.datasetsRun(options?.force === true));
  handle('external.datasets.page', ({ offset, limit, dir }) => externalConnection.datasetsPage(offset, limit, dir));
  handle('external.datasets.filter', ({ query, region }) => externalConnection.datasetsFilter(query, region));
  handle('external.datasets.overlap', externalConnection.datasetsOverlap);
  handle('external.datasets.regionPage', ({ region, offset, limit }) =>
    externalConnection.datasetsRegionPage(region, offset, limit),
  );
  handle('external.unmanaged.list', persistence.listUnmanagedProfiles);
  handle('external.unmanaged.test', testUnmanagedConnection);
  handle('external.unmanaged.create', createUnmanagedProfile);
  handle('external.unmanaged.update', updateUnmanagedProfile);
  handle('external.unmanaged.remove', removeUnmanagedProfile);
}
