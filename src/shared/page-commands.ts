import type { CompareMode, EntityDiagramMode, OverlapMode } from './diagram-modes.ts';

/** What agents can have the page do: each command is answered once. Both ends take their types from here. */
export interface PageCommands {
  'export.entityDiagram': Command<{ entityId: string; diagramMode: EntityDiagramMode }, CaptureImage>;
  'export.compareDiagram': Command<ComparedEntities & { diagramMode: CompareMode }, CaptureImage>;
  'export.overlapDiagram': Command<{ diagramMode?: OverlapMode }, CaptureImage>;
  'export.mainRegion': Command<{ scope: 'content' | 'window' }, CaptureImage>;
  'import.file': Command<FileImportParams>;
  'batch.delete': Command<{ profileId: string; batchId: string; userName: string }>;
  'review.list': Command<{ status?: 'OPEN' | 'CLAIMED' } & PageOfList>;
  'review.case': Command<{ caseId: string }>;
  'review.create': Command<{ entityId: string; otherEntityId?: string }>;
  'review.claim': Command<{ model?: string } & HeldCase, { claimed: boolean }>;
  'review.release': Command<HeldCase>;
  'review.resolve': Command<
    {
      verdicts: readonly { a: string; b: string; keep: boolean }[];
      reason: string;
      model?: string;
    } & HeldCase
  >;
  'review.history': Command<{ recordIds: readonly string[] } & PageOfList>;
  'ui.navigate': Command<NavigationParams>;
  'ui.closeTab': Command<{ tabId?: string }>;
  'ui.getState': Command<object>;
  'ui.getBegunWork': Command<object, BegunWork | null>;
}

/** Most answers go on to the agent as they are: what they hold is the page's business. */
interface Command<Params extends object, Answer = unknown> {
  params: Params;
  answer: Answer;
}

/** What would end with the session of the active profile. */
export type BegunWork = 'decision' | 'job';

export type PageCommandKind = keyof PageCommands;
export type ParamsOf<Kind extends PageCommandKind> = PageCommands[Kind]['params'];
export type AnswerOf<Kind extends PageCommandKind> = PageCommands[Kind]['answer'];

export interface PageCommand {
  requestId: string;
  kind: string;
  params: object;
}

/** A PNG. */
export interface CaptureImage {
  mimeType: 'image/png';
  base64: string;
}

/** `byOther`: an agent that is still there has claimed it in another session, maybe under the same name. */
type HeldCase = { caseId: string; byOther: boolean };
type PageOfList = { cursor?: string; limit?: number };
/** The first is side A. */
type ComparedEntities = { entityId: string; compareWithEntityId: string };

/** Without a mapping, the columns find their fields by their names. */
type FileImportParams = {
  filePath: string;
  fileName: string;
  columnMapping?: { readonly [column: string]: string };
} & ({ kind: 'local'; profileId: string; useCaseId: string } | { kind: 'external'; instanceId: string });

/** The pages that an agent can open. */
export const NAV_PAGES = [
  'home',
  'profiles',
  'new_profile',
  'edit_profile',
  'preferences',
  'graphql_console',
  'search',
  'import',
  'screening',
  'explore',
  'batch',
  'entity',
  'datasets',
  'review',
  'compare',
] as const;
export type NavPage = (typeof NAV_PAGES)[number];

/** A page, and what it is to show: each takes what concerns it. */
export interface NavigationParams extends TablePresets {
  page: NavPage;
  profileId?: string;
  batchId?: string;
  entityId?: string;
  compareWithEntityId?: string;
  /** Pages have different diagrams: what another one would draw is as good as left out. */
  diagramMode?: EntityDiagramMode | OverlapMode | CompareMode | 'shared';
  /** Field to value, flat or nested. */
  searchParams?: { readonly [field: string]: unknown };
  vennDatasets?: readonly string[];
  groupBy?: string;
  colorBy?: string;
  fingerprintAxes?: readonly string[];
  filePath?: string;
  runSearch?: boolean;
  listId?: string;
  listAction?: 'open' | 'run' | 'update';
  changesOnly?: boolean;
  caseId?: string;
  verdicts?: readonly { a: string; b: string; verdict: 'keep' | 'reject' | 'undecided' }[];
  note?: string;
  query?: string;
  variables?: string;
  runQuery?: boolean;
}

/** The tables that an agent can set up, as it names them. */
export type SteeredTable = 'result' | 'entities' | 'record' | 'related';

type TablePresets = {
  /** Null shows every column. */
  [Table in SteeredTable as `${Table}Columns`]?: readonly string[] | null;
} & { [Table in SteeredTable as `${Table}Sort`]?: { key: string; dir?: 'asc' | 'desc' } } & {
  [Table in Exclude<SteeredTable, 'record'> as `${Table}Filter`]?: string;
} & {
  /** Expressions such as "city=Bonn". */
  recordFilter?: readonly string[] | null;
};
