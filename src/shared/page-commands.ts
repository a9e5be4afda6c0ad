import type { CompareMode, EntityDiagramMode, OverlapMode } from './diagram-modes.ts';

/** What agents can have the page do: each command is answered once. */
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
  'review.claim': Command<{ caseId: string; model?: string }>;
  'review.release': Command<{ caseId: string }>;
  'review.resolve': Command<{
    caseId: string;
    verdicts: readonly { a: string; b: string; keep: boolean }[];
    reason: string;
    model?: string;
  }>;
  'review.history': Command<{ recordIds: readonly string[] } & PageOfList>;
  'ui.navigate': Command<NavigationParams>;
  'ui.closeTab': Command<{ tabId?: string }>;
  'ui.getState': Command<object>;
}

/** Most answers go on to the agent as they are: what they hold is the page's business. */
interface Command<Params extends object, Answer = unknown> {
  params: Params;
  answer: Answer;
}

export type PageCommandKind = keyof PageCommands;

/** As it arrives: a newer main process may send a kind or a parameter that this page doesn't know. */
export interface PageCommand {
  requestId: string;
  kind: string;
  params: { readonly [name: string]: unknown };
}

/** A PNG. */
export interface CaptureImage {
  mimeType: 'image/png';
  base64: string;
}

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

/** The columns that a table shows; null shows them all. */
type ColumnsPreset = readonly string[] | null;
type SortPreset = { key: string; dir?: 'asc' | 'desc' };

/** Each page takes what concerns it, and shows the rest as it was. */
export interface NavigationParams {
  page: NavPage;
  profileId?: string;
  batchId?: string;
  entityId?: string;
  compareWithEntityId?: string;
  diagramMode?: EntityDiagramMode | CompareMode | OverlapMode | 'shared';

  searchParams?: { readonly [fieldId: string]: unknown };
  resultColumns?: ColumnsPreset;
  resultFilter?: string;
  resultSort?: SortPreset;

  entitiesColumns?: ColumnsPreset;
  entitiesFilter?: string;
  entitiesSort?: SortPreset;
  vennDatasets?: readonly string[];

  recordColumns?: ColumnsPreset;
  /** Expressions such as "city=Bonn". */
  recordFilter?: readonly string[] | null;
  recordSort?: SortPreset;
  relatedColumns?: ColumnsPreset;
  relatedFilter?: string;
  relatedSort?: SortPreset;
  groupBy?: string;
  colorBy?: string;
  fingerprintAxes?: readonly string[];

  /** A file to screen, or a screening list. */
  filePath?: string;
  runSearch?: boolean;
  listId?: string;
  listAction?: 'open' | 'run' | 'update';
  changesOnly?: boolean;

  /** A review case, with what the agent proposes for it. */
  caseId?: string;
  verdicts?: readonly { a: string; b: string; verdict: 'keep' | 'reject' | 'undecided' }[];
  note?: string;

  /** For the console. */
  query?: string;
  variables?: string;
  runQuery?: boolean;
}
