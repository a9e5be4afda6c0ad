import type { CompareMode } from '../../../../shared/diagram-modes.ts';
import { makeKeyedController } from '../../../lib/steering/keyed-controller.ts';

/** By which agents choose the view of a comparison, and see which one is shown. The key is that of the comparison. */
export const compareModes = makeKeyedController<CompareMode>({ keepsDelivered: true });

export const { request: requestCompareMode, getActive: getActiveCompareMode } = compareModes;
