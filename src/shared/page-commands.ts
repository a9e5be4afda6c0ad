/** What an agent has the page do, each answered once. */
export const PAGE_COMMANDS = [
  'export.entityDiagram',
  'export.compareDiagram',
  'export.overlapDiagram',
  'export.mainRegion',
  'import.file',
  'batch.delete',
  'review.list',
  'review.case',
  'review.create',
  'review.claim',
  'review.release',
  'review.resolve',
  'review.history',
  'ui.navigate',
  'ui.closeTab',
  'ui.getState',
] as const;
export type PageCommandKind = (typeof PAGE_COMMANDS)[number];

export type PageCommandParams = { readonly [name: string]: unknown };

export interface PageCommand {
  requestId: string;
  /** A newer main process may send one that this page doesn't know. */
  kind: string;
  params: PageCommandParams;
}

export interface CaptureImage {
  mimeType: 'image/png';
  base64: string;
}
