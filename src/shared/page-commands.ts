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

/** With what the page is to show: an agent reads of it in the tool's description, and each page takes what concerns it. */
interface NavigationParams {
  page: NavPage;
  readonly [preset: string]: unknown;
}
