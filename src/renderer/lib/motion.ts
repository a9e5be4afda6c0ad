export const reducedMotion = () => matchMedia('(prefers-reduced-motion: reduce)');

/** How the page goes to another place by itself: at once for people whom motion disturbs, which browsers leave to us. */
export const scrollBehavior = (): ScrollBehavior => (reducedMotion().matches ? 'instant' : 'smooth');
