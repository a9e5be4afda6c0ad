const NO_FRAME_MS = 100;

/** When what was just rendered is on screen: long work that starts now doesn't hold it up. */
export function afterPaint(): Promise<void> {
  return new Promise((resolve) => {
    // A hidden window draws no frames.
    const timer = setTimeout(resolve, NO_FRAME_MS);
    requestAnimationFrame(() => {
      clearTimeout(timer);
      setTimeout(resolve);
    });
  });
}
