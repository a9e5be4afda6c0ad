/** Of the window: somebody has pressed the logo. */
export const EASTER_EGG_EVENT = 'vr:easter-egg';
/** Of the window: somebody has followed the rabbit to the pond. */
export const FISHERY_EVENT = 'vr:fishery';
