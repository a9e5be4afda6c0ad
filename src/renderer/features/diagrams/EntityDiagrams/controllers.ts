import type { EntityDiagramMode } from '../../../../shared/diagram-modes.ts';
import { makeKeyedController } from '../../../lib/steering/keyed-controller.ts';

// By which agents steer the diagrams of an entity, and see what they show. The key is the entity's id.

/** The fields that group and colour the records; a request may name one of them only. */
export interface DiagramAttributes {
  groupBy?: string;
  colorBy?: string;
}

export const entityDiagramModes = makeKeyedController<EntityDiagramMode>({ keepsDelivered: true });
export const entityAttributes = makeKeyedController<DiagramAttributes>({
  merge: (waiting, next) => ({ ...waiting, ...next }),
});

export const { request: requestEntityDiagramMode, getActive: getActiveEntityDiagramMode } = entityDiagramModes;
export const { request: requestEntityAttributes, getActive: getActiveEntityAttributes } = entityAttributes;
