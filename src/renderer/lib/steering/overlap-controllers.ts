import type { OverlapMode } from '../../../shared/diagram-modes.ts';
import { makeController } from './controller.ts';

export const overlapModeController = makeController<OverlapMode>();
/** The datasets, or the sources of an external instance, that the Venn diagram compares. */
export const vennDatasetsController = makeController<readonly string[]>();
