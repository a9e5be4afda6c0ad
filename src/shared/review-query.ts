/** What an engine can do in reviews; older ones refuse a query that asks for more. */
export interface ReviewSurface {
  /** It tells which joins it holds back until someone decides. */
  readonly deferred: boolean;
  /** It reviews two entities together. */
  readonly manualJoin: boolean;
  /** It tells which records can't be one party. */
  readonly exclusions: boolean;
  /** It tells which links other open cases ask about. */
  readonly openLinks: boolean;
}

/** What the local engine answers. */
export const FULL_SURFACE: ReviewSurface = { deferred: true, manualJoin: true, exclusions: true, openLinks: true };

export function reviewCasesDocument({ deferred, manualJoin, exclusions, openLinks }: ReviewSurface): string {
  return `query ReviewCases($input: ReviewCasesInput) {
  reviewCases(input: $input) {
    openCount
    nextCursor
    cases {
      id
      status
      createdAt
      recordIDs
      entityID
      candidates { entityID ${deferred ? 'deferred ' : ''}${manualJoin ? 'recordIDs ' : ''}links { a b rules { id score } } }
      ${exclusions ? 'exclusions { a b }' : ''}
      ${openLinks ? 'openLinks { a b }' : ''}
      claimedBy { kind id name }
      claimedAt
    }
  }
}`;
}

export function claimReviewCaseDocument(deferred: boolean): string {
  return `mutation ClaimReviewCase($input: ClaimReviewCaseInput!) {
  claimReviewCase(input: $input) { entityID ${deferred ? 'candidateEntityIDs ' : ''}lock stale }
}`;
}

const DECISIONS = `query ReviewDecisions($input: ReviewDecisionsInput!) {
  reviewDecisions(input: $input) {
    nextCursor
    decisions { id decidedAt reason actor { kind id name } verdicts { a b keep } }
  }
}`;

const CREATE = `mutation CreateReviewCase($input: CreateReviewCaseInput!) {
  createReviewCase(input: $input) { created case { id status } }
}`;

const RELEASE = `mutation ReleaseReviewCase($input: ReleaseReviewCaseInput!) {
  releaseReviewCase(input: $input) { released }
}`;

const RESOLVE = `mutation ResolveReviewCase($input: ResolveReviewCaseInput!) {
  resolveReviewCase(input: $input) { triggered }
}`;

/** The documents of the review queue, by operation. */
export function reviewDocuments(surface: ReviewSurface) {
  return {
    cases: reviewCasesDocument(surface),
    decisions: DECISIONS,
    create: CREATE,
    claim: claimReviewCaseDocument(surface.deferred),
    release: RELEASE,
    resolve: RESOLVE,
  };
}

/** The local engine's documents; their keys are the only operations that an external review call accepts. */
export const REVIEW_DOCUMENTS = reviewDocuments(FULL_SURFACE);
