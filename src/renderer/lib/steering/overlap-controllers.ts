import { makeController } from './controller.ts';

/** The ways to draw how datasets overlap. */
export type OverlapMode = 'venn' | 'upset';

export const overlapModeController = makeController<OverlapMode>();
/** The datasets, or the sources of an external instance, that the Venn diagram compares. */
export const vennDatasetsController = makeController<readonly string[]>();
