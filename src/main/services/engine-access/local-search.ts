import type { Record as EngineRecord } from '../../../shared/record-fields.ts';
import type { UseCaseId } from '../../../shared/use-cases.ts';
import { toSearchParams } from '../../../shared/vandrel-adapters.ts';
import { searchQuery } from '../../../shared/vandrel-documents.ts';
import { httpQueryCore } from '../../vandrel/http-query.ts';

export interface SearchOptions {
  page?: number;
  pageSize?: number;
  /** The name of a search rule set; the default rules without one. */
  searchRules?: string | undefined;
  signal?: AbortSignal;
}

export interface SearchPage {
  /** Absent where an instance doesn't tell. */
  totalCount?: number;
  entities: SearchedEntity[];
}

export interface SearchedEntity {
  id: string;
  records: EngineRecord[];
  score?: number | null;
  hitScore?: number | null;
  /** The rules that each record was matched by. */
  hits?: Record<string, string[]> | null;
}

/** Where a local engine answers, and what its records describe. */
export interface LocalEngine {
  endpointUrl: string;
  useCaseId: UseCaseId;
}

/** Searches the engine by nested parameters, as the search form builds them. */
export async function searchLocalEngine(
  { endpointUrl, useCaseId }: LocalEngine,
  parameters: { readonly [member: string]: unknown },
  { page = 1, pageSize = 20, searchRules, signal }: SearchOptions = {},
): Promise<SearchPage> {
  const input = {
    parameters: toSearchParams(parameters, useCaseId),
    page,
    pageSize,
    ...(searchRules && { searchRules }),
  };
  const options = signal ? { signal } : {};
  const { search } = await httpQueryCore<{ search: SearchPage }>(
    endpointUrl,
    searchQuery(useCaseId),
    { input },
    options,
  );
  return search;
}
