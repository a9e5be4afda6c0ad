import type { ReadyConnection } from '../../../shared/active-connection.ts';
import { requireReadyConnection } from '../connection.ts';
import { type SearchOptions, type SearchPage, searchLocalEngine } from './local-search.ts';

/** Searches what is connected. Whoever sends several searches to one target resolves the connection once. */
export async function searchEntities(
  parameters: { readonly [member: string]: unknown },
  { connection = requireReadyConnection(), ...options }: SearchOptions & { connection?: ReadyConnection } = {},
): Promise<SearchPage> {
  if (connection.kind === 'external') throw new Error('An external instance cannot be searched yet.');
  return searchLocalEngine(
    { endpointUrl: connection.endpointUrl, useCaseId: connection.config.id },
    parameters,
    options,
  );
}
