/*
 * Lets agents work on the review queue: list, read, raise, claim, release and resolve cases, and
 * read past decisions. Each command first needs the review engine of the connection. Claims and
 * decisions are made in the name of an actor built from the agent's model and the person at the
 * window. Before a case is claimed, released or resolved, its present holder is checked, so that
 * an agent doesn't take over what somebody else is deciding.
 */
import type { ParamsOf } from '../../../../shared/page-commands.ts';
import { agentActor } from '../../../review/actor.ts';
import { claimReviewCase, resolveReviewCase } from '../../../review/claims.ts';
import type { ReviewActor, ReviewCase, ReviewEngine } from '../../../review/engine.ts';
import { describeReviewCases, loadReviewCaseEvidence } from '../../../review/evidence.ts';
import { recordedLock } from '../../../review/lock-records.ts';
import { createReviewCase, findReviewCase, listReviewCases, listReviewDecisions } from '../../../review/queue.ts';
import { releaseReviewCase } from '../../../review/releases.ts';
import type { CommandHostContext } from '../command-context.ts';
import { summarizeProfile } from '../page-state.ts';

/**
 * Added to a claim's answer only if the claim reports the case as stale.
 */
const STALE =
  'The case no longer asks anything: its records are gone; one of them was updated or deleted since a case with ' +
  'deferred joins was raised; other links joined the records of its deferred joins (the engine then rechecks it and ' +
  'keeps those links); or the records of a case for two entities share one entity, or those of one side are gone. ' +
  'Nothing was locked.';

export const reviewCommands = {
  async 'review.list'(params: ParamsOf<'review.list'>, context: CommandHostContext) {
    const engine = requireReviewEngine(context);
    // Only the cases of this page are described; the count and the cursor are passed on for the
    // next call.
    const page = await listReviewCases(engine, params);
    const { openCount, nextCursor } = page;
    return { openCount, nextCursor, cases: await describeReviewCases(engine, page.cases) };
  },

  async 'review.case'({ caseId }: ParamsOf<'review.case'>, context: CommandHostContext) {
    const engine = requireReviewEngine(context);
    return loadReviewCaseEvidence(engine, await requireCase(engine, caseId));
  },

  'review.create'(params: ParamsOf<'review.create'>, context: CommandHostContext) {
    return createReviewCase({ engine: requireReviewEngine(context), ...params });
  },

  async 'review.claim'({ caseId, byOther, model }: ParamsOf<'review.claim'>, context: CommandHostContext) {
    const engine = requireReviewEngine(context);
    const actor = requireAgentActor(context, model);
    const reviewCase = await requireCase(engine, caseId);
    // Has to precede the claim, which is where the case changes hands. The holder is the one that
    // the lookup just above found.
    refuseOthersCase(reviewCase, byOther, actor);
    const claim = await claimReviewCase({ engine, caseId: reviewCase.id, actor });
    const { claimed, stale, entityId, candidateEntityIds } = claim;
    // Candidates are left out if there are none, and the message if the case isn't stale. The
    // actor is given so that the agent knows under whose name it holds the case.
    return {
      claimed,
      stale,
      entityId,
      ...(candidateEntityIds.length > 0 && { candidateEntityIds }),
      actor,
      ...(stale && { message: STALE }),
    };
  },

  async 'review.release'({ caseId, byOther }: ParamsOf<'review.release'>, context: CommandHostContext) {
    const engine = requireReviewEngine(context);
    const lock = await recordedLock(engine, caseId); // before: whoever claims it meanwhile has another one
    // A case that isn't claimed is no error here: the check is skipped and the release goes ahead
    // with the lock read above.
    const claimed = await findReviewCase(engine, caseId, ['CLAIMED']);
    // No actor is passed, so a claim by any agent may be freed unless byOther is set; a person's
    // claim may not.
    if (claimed) refuseOthersCase(claimed, byOther);
    return releaseReviewCase({ ...lock, engine, caseId });
  },

  async 'review.resolve'(params: ParamsOf<'review.resolve'>, context: CommandHostContext) {
    const engine = requireReviewEngine(context);
    const { caseId, byOther, verdicts } = params;
    const actor = requireAgentActor(context, params.model);
    // A reason of spaces only is refused, and the trimmed text is what gets recorded.
    const reason = params.reason.trim();
    if (reason === '') {
      throw new Error(
        "reason is required: an agent's decision is kept for good, and the reason is the only place its reasoning survives.",
      );
    }
    // Two agents and the user may have claimed cases through this window.
    const claimed = await findReviewCase(engine, caseId, ['CLAIMED']);
    // The actor is built anew from the model of this call, and its id is compared with that of the
    // claim. A case that nobody has claimed passes on to resolveReviewCase.
    if (claimed) refuseOthersCase(claimed, byOther, actor);
    const { triggered } = await resolveReviewCase({ engine, caseId, verdicts, actor, reason });
    return { triggered, decided: verdicts.length, actor };
  },

  'review.history': (params: ParamsOf<'review.history'>, context: CommandHostContext) =>
    listReviewDecisions(requireReviewEngine(context), params),
};

/**
 * Page 'review' in navigate.ts needs this too. The name is only for the message, which does
 * without it if the connection has none.
 */
export function requireReviewEngine({ reviewEngine, connection }: CommandHostContext): ReviewEngine {
  if (reviewEngine) return reviewEngine;
  const { name } = summarizeProfile(connection);
  const subject = name ? `Profile "${name}"` : 'This profile';
  throw new Error(`${subject} has no review queue. Its Vandrel does not answer the review operations.`);
}

/** The model that decides, for the person at the window. */
function requireAgentActor({ reviewActor }: CommandHostContext, model = ''): ReviewActor {
  // The person is null at first and may be known a moment later, so the message asks for another
  // try.
  if (!reviewActor) throw new Error('The Amblet has not resolved who is reviewing yet. Try again in a moment.');
  return agentActor(model, reviewActor);
}

/**
 * Looks without naming a state, unlike the lookups for claimed cases above, and throws where they
 * would go on.
 */
export async function requireCase(engine: ReviewEngine, id: string): Promise<ReviewCase> {
  const found = await findReviewCase(engine, id);
  if (found) return found;
  throw new Error(
    `No review case ${id} in the queue. It may already have been decided — vandrel_amblet_list_review_cases lists what is waiting.`,
  );
}

/** Without an actor, for whoever only frees the case: agents do that for each other, once the other one has gone. */
function refuseOthersCase({ id, claimedBy, claimedAt }: ReviewCase, byOther: boolean, actor?: ReviewActor): void {
  if (!claimedBy) return;
  // Say agent A holds the case and byOther is false. A itself passes, and so does a release, which
  // has no actor; agent B is refused. With byOther true, or with a holder that isn't an agent,
  // everybody is refused, even under the same id.
  const isTheirs = byOther || claimedBy.kind !== 'AGENT';
  if (!isTheirs && (!actor || claimedBy.id === actor.id)) return;
  // The same id gets this far only through isTheirs, so the holder's name alone would read to the
  // agent like its own.
  const holder = `${claimedBy.name}${claimedBy.id === actor?.id ? ', another agent of your name' : ''}`;
  // Used only if isTheirs. Otherwise the message ends after saying that the case has to be
  // released, since an agent may do that itself.
  const owner = claimedBy.kind === 'HUMAN' ? 'the person who has it' : 'that agent or the user';
  throw new Error(
    `Case ${id} is being decided by ${holder} (claimed ${claimedAt ?? 'earlier'}). It has to be released before it can be claimed again${isTheirs ? `, and only ${owner} can release it: take another case` : ''}.`,
  );
}
