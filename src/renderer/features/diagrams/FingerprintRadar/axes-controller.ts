import { makeKeyedController } from '../../../lib/steering/keyed-controller.ts';

/** By which agents choose the fields of an entity's radar, and see them. The key is the entity's id. */
export const fingerprintAxes = makeKeyedController<readonly string[]>();

export const { request: requestFingerprintAxes, getActive: getActiveFingerprintAxes } = fingerprintAxes;
