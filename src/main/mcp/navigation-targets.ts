import { stat } from 'node:fs/promises';
import type { NavigationParams, NavPage } from '../../shared/page-commands.ts';
import { connectionInfo, getActiveConnection, requireReadyConnection } from '../services/connection.ts';
import { connectedEntityEngine } from '../services/engine-access/entity-engine.ts';
import { getScreeningList } from '../services/screening-lists/screening-lists.ts';
import { requireSearchFields } from './named-fields.ts';
import { requireProfile } from './tools/engine.ts';
import { requireReviewable } from './tools/review.ts';

const RECORDS = ['recordFilter', 'recordColumns', 'recordSort'] as const;

/** What each page is set up by, besides its diagram. */
const TAKEN: { readonly [Page in NavPage]?: readonly (keyof NavigationParams)[] } = {
  edit_profile: ['profileId'],
  graphql_console: ['query', 'variables', 'runQuery'],
  search: ['searchParams', 'resultFilter', 'resultColumns', 'resultSort'],
  datasets: ['vennDatasets', 'entitiesFilter', 'entitiesColumns', 'entitiesSort'],
  batch: ['batchId', ...RECORDS],
  entity: [
    ...([
      'entityId',
      'groupBy',
      'colorBy',
      'fingerprintAxes',
      'relatedFilter',
      'relatedColumns',
      'relatedSort',
    ] as const),
    ...RECORDS,
  ],
  compare: ['entityId', 'compareWithEntityId', ...RECORDS],
  screening: ['filePath', 'runSearch', 'listId', 'listAction', 'changesOnly'],
  review: ['caseId', 'verdicts', 'note'],
};

/** The page would pass over it, and the agent believe that a file was chosen there, or another profile shown. */
export function refuseForeignArguments({ page, diagramMode: _, ...given }: NavigationParams): void {
  const taken: readonly string[] = TAKEN[page] ?? [];
  const foreign = Object.entries(given).filter(([name, value]) => !taken.includes(name) && !isFiller(value));
  const names = foreign.map(([name]) => name);
  if (names.length === 0 || (names.join() === 'profileId' && given.profileId === connectionInfo().profileId)) return;
  throw new Error(`The page ${page} takes no ${names.join(', ')}. The description of this tool tells what it takes.`);
}

/** Some clients send all arguments that there are. */
const isFiller = (value: unknown) => !value || (typeof value === 'object' && Object.keys(value).length === 0);

type Check = (params: NavigationParams, signal: AbortSignal) => unknown;

/**
 * The page would open for something that isn't there, and the agent believe that the user sees it. What a profile holds is
 * known only once it is ready.
 */
const CHECKS: { readonly [Page in NavPage]?: Check } = {
  edit_profile: ({ profileId }) => profileId && requireProfile(profileId),

  search({ searchParams = {} }) {
    const connection = getActiveConnection();
    const isAsked = Object.keys(searchParams).length > 0;
    if (isAsked && connection.kind === 'local') requireSearchFields(searchParams, connection.config);
  },

  async screening({ filePath, listId }) {
    if (listId) return getScreeningList(listId);
    if (!filePath) return;
    const found = await stat(filePath).catch(() => null);
    if (!found?.isFile()) throw new Error(`There is no file ${filePath}.`);
  },

  /** The page, which knows the cases, looks for this one before it opens. */
  review: ({ caseId }, signal) => caseId && isReady() && requireReviewable({ signal }),

  entity: ({ entityId }, signal) => requireEntities([entityId], signal),
  compare: ({ entityId, compareWithEntityId }, signal) => requireEntities([entityId, compareWithEntityId], signal),
};

export async function refuseWhatIsMissing(params: NavigationParams, signal: AbortSignal): Promise<void> {
  await CHECKS[params.page]?.(params, signal);
}

function isReady(): boolean {
  const connection = getActiveConnection();
  return connection.kind !== 'none' && connection.ready;
}

const LOOK_UP_MS = 5_000;

async function requireEntities(ids: readonly (string | undefined)[], signal: AbortSignal): Promise<void> {
  if (!isReady()) return;
  const engine = connectedEntityEngine(requireReadyConnection());
  for (const id of ids.filter((given) => given !== undefined)) {
    const options = { signal: AbortSignal.any([signal, AbortSignal.timeout(LOOK_UP_MS)]) };
    // The page tells what is wrong with an engine that doesn't answer.
    if ((await engine.entity(id, options).catch(() => undefined)) !== null) continue;
    throw new Error(
      `Entity ${id} not found: it may have merged or split. vandrel_amblet_get_entity_by_record finds it by a record.`,
    );
  }
}
