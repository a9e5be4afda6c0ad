/** Of the window: somebody has followed the rabbit to the pond. */
export const FISHERY_EVENT = 'vr:fishery';
