function tellings() {
  const told = new Set<symbol>();
  return {
    /** Returns the way to take it back. */
    tell(): () => void {
      const telling = Symbol();
      told.add(telling);
      return () => void told.delete(telling);
    },
    isTold: () => told.size > 0,
  };
}

/** For a page whose changes would be lost if it were left now: somebody would be asked before the route changes. */
export const { tell: tellUnsavedChanges, isTold: hasUnsavedChanges } = tellings();

/** For a decision or an automatic run that the user has begun: they may leave it unasked, agents must not end it. */
export const { tell: tellBegunReview, isTold: hasBegunReview } = tellings();

/** For an import or a deletion on the local engine, of the user or of an agent: it is cut off when the engine stops. */
export const { tell: tellEngineJob, isTold: hasEngineJob } = tellings();
