/*
 * Lets agents work through the review queue by passing each call on to the window as a renderer
 * command and returning its answer. Every handler first awaits requireReviewable, which refuses
 * early and, for a local engine, waits for an answer to the status query. A case is claimed, then
 * resolved or released; claims remembers in this process which agent holds it and with which
 * model. heldCase turns that into the byOther flag that goes with these three commands.
 */
import { z } from 'zod';
import { ASSEMBLY_STATUS_QUERY_STRING } from '../../../shared/assembly-wait.ts';
import { filledText } from '../../../shared/ipc-contracts/common.ts';
import { keyedQueue } from '../../serial-queue.ts';
import { requireReadyConnection } from '../../services/connection.ts';
import { httpQueryCore } from '../../vandrel/http-query.ts';
import { sendRendererCommand } from '../command-bus.ts';
import { defineTool, type ToolCall } from '../framework.ts';
import { refuseWithoutReviewQueue, whileProfileIsActive } from '../guards.ts';
import type { Presence } from '../presence.ts';
import { jsonResult } from '../results.ts';

// The page reviews, for agents as for the user: the locks, the decisions and the queue in the window stay one.

export async function requireReviewable({ signal }: Pick<ToolCall, 'signal'>): Promise<void> {
  // The cheap refusals come first, and only a local engine is waited for; any other kind of
  // connection passes at once.
  refuseWithoutReviewQueue();
  const connection = requireReadyConnection();
  if (connection.kind === 'local') await recordsLoaded(connection.endpointUrl, signal);
}

/**
 * An engine is ready before it has loaded its records, and reviews nothing until then. The page would be given up on
 * meanwhile, and do all the same what the agent was told had failed.
 */
async function recordsLoaded(endpointUrl: string, signal: AbortSignal): Promise<void> {
  // Taken before the wait and called after it: the profile may be switched while the query is
  // pending, and the command would then reach the queue of another one.
  const requireSameProfile = whileProfileIsActive();
  // The page tells what is wrong with an engine that doesn't answer.
  await httpQueryCore(endpointUrl, ASSEMBLY_STATUS_QUERY_STRING, {}, { signal }).catch(() => {});
  // The catch above swallows an abort along with all other errors, so the signal has to be asked
  // again. Without this line a cancelled call would go on to send its command.
  signal.throwIfAborted();
  requireSameProfile();
}

/**
 * The agent is compared by identity, not by name. The model is kept so that resolving can record
 * the same one without being told again.
 */
interface Claim {
  agent: Presence;
  model: string | undefined;
}

/** By the ids of the cases: in the queue, two agents of one name are the same. */
const claims = new Map<string, Claim>();
/**
 * Keyed by the case id, so two claims of one case run one after the other, and the second sees
 * what the first has put into claims. Side by side, both would find no claim there and both would
 * send byOther as false.
 */
const claimInTurn = keyedQueue();

/** The case and what the page can't know: whose it is. */
function heldCase(caseId: string, { agent }: Pick<ToolCall, 'agent'>) {
  // True only if another agent holds the case and isn't given up. Without a claim, with one of the
  // caller's own, or with one whose agent is given up, it is false, so a case isn't blocked by an
  // agent that is gone.
  const claim = claims.get(caseId);
  return { caseId, byOther: claim !== undefined && claim.agent !== agent && !claim.agent.isGivenUp };
}

/**
 * Shared by the case list and the history; the value goes to the page as given.
 */
const cursor = filledText.optional().describe('`nextCursor` of the page before.');
/**
 * Used for claiming only. Resolving describes its own model argument, as the default there is
 * another.
 */
const model = filledText
  .optional()
  .describe(
    'The model that decides, by name and version; recorded with the user. By default the name of your program.',
  );

const listCases = defineTool({
  name: 'vandrel_amblet_list_review_cases',
  title: 'List review cases',
  description:
    "Lists the active profile's review queue: joins that rest on too little evidence and wait for a decision. " +
    'A case has its submitted records, its weak links (two records each, and the rules that matched), who is deciding it, and the entity as it is now; `ifAllRejected` tells what that would fall into. ' +
    'A `stale` case can no longer be decided. ' +
    'A `deferred` link was not applied yet: keeping it joins the records, rejecting it leaves them apart. ' +
    'A case without links was raised by hand; where its `ifAllRejected` has kind "join", keeping two records of different entities joins these. ' +
    'Each case costs a look-up: ask for few at a time.',
  input: z.object({
    status: z
      .enum(['OPEN', 'CLAIMED'])
      .optional()
      .describe('OPEN, the default, are those that wait; CLAIMED those being decided.'),
    cursor,
    limit: z.int().min(1).max(50).optional(),
  }),
  // The arguments go on unchanged: status and limit stay undefined if they weren't given, and no
  // default is filled in here.
  async run(args, call) {
    await requireReviewable(call);
    return jsonResult(await sendRendererCommand('review.list', args));
  },
});

const getCase = defineTool({
  name: 'vandrel_amblet_get_review_case',
  title: 'Get review case',
  description:
    'Reads all that a case is decided on: its entity with records and edges; ' +
    'for each weak link the two records field by field (`comparison`), the rules that matched, and `ifRejected`, what the entity falls into without it; ' +
    '`otherLinks`, which a verdict may name too, as the mistake is sometimes next to the weak link; ' +
    '`components`, the parts that remain if all weak links are rejected; and `history`, earlier decisions on these records. ' +
    '`entities` is there when the records are in several: keeping two records of different ones joins these.',
  input: z.object({ caseId: filledText }),
  async run(args, call) {
    await requireReviewable(call);
    return jsonResult(await sendRendererCommand('review.case', args));
  },
});

const createCase = defineTool({
  name: 'vandrel_amblet_create_review_case',
  title: 'Open a review case',
  description:
    'Puts an entity into the review queue that was never flagged, such as a wrong join on which many rules agree. ' +
    'With otherEntityId the case is about two entities that no rule connects and that you believe to be the same. ' +
    'It has no links: name the wrong or missing ones as verdicts when you resolve it. ' +
    'This claims nothing. `created: false` answers the case that already waits for the same entities.',
  input: z.object({ entityId: filledText, otherEntityId: filledText.optional() }),
  // Nothing is entered in claims: a case opened here still has to be claimed before it is decided.
  async run(args, call) {
    await requireReviewable(call);
    return jsonResult(await sendRendererCommand('review.create', args));
  },
});

const claimCase = defineTool({
  name: 'vandrel_amblet_claim_review_case',
  title: 'Claim a review case',
  description:
    'Takes a case to decide it, and locks its entities: new data wait until you resolve or release it, so always do one of the two. ' +
    'A case that somebody else is deciding is refused, and after some seconds one whose entity is busy: try that later, or take another. ' +
    '`stale: true` means that the case asks nothing any more; it is not claimed, and nothing is locked.',
  input: z.object({ caseId: filledText, model }),
  async run({ caseId, model: given }, call) {
    // Settled before the claim, so that the page and the entry in claims get the same model.
    const model = given ?? call.clientName;
    await requireReviewable(call);
    return claimInTurn(caseId, async () => {
      // heldCase is called inside the queued step on purpose: computed before it, byOther could
      // miss a claim that was still being made.
      const answer = await sendRendererCommand('review.claim', { ...heldCase(caseId, call), model });
      // Only a claim that the page confirms is remembered. An answer with claimed false, as for a
      // stale case, leaves the map as it was, and so does a command that throws.
      if (answer.claimed) claims.set(caseId, { agent: call.agent, model });
      return jsonResult(answer);
    });
  },
});

const releaseCase = defineTool({
  name: 'vandrel_amblet_release_review_case',
  title: 'Release a review case',
  description:
    'Gives a claimed case back undecided and unlocks its entities. Do so, too, before you hand the case to the user.',
  input: z.object({ caseId: filledText }),
  async run({ caseId }, call) {
    await requireReviewable(call);
    // heldCase reads the claim, so the entry may be deleted only afterwards. If the command
    // throws, the entry stays, and the agent can release the case again.
    const answer = await sendRendererCommand('review.release', heldCase(caseId, call));
    claims.delete(caseId);
    return jsonResult(answer);
  },
});

const resolveCase = defineTool({
  name: 'vandrel_amblet_resolve_review_case',
  title: 'Resolve a review case',
  description:
    'Decides a case that you have claimed, for good. Each of its links needs a verdict; a case without links is closed by none. ' +
    'A verdict may name any other two records of the locked entities. ' +
    'Rejecting two connected records removes their edge, and what no longer hangs together splits. ' +
    'Keeping two unconnected ones joins their entities, unless consistency rules keep these apart. ' +
    '`triggered: true` means that this is queued, false that no verdict changes anything. ' +
    "If the case isn't clear-cut, hand it to the user: vandrel_amblet_navigate, page review.",
  input: z.object({
    caseId: filledText,
    verdicts: z.array(
      z.object({
        a: filledText,
        b: filledText,
        keep: z.boolean().describe('Whether the two records belong to one entity.'),
      }),
    ),
    reason: filledText.describe('Kept with the decision: nothing else tells why.'),
    model: filledText.optional().describe('By default the one that you claimed the case with.'),
  }),
  async run({ caseId, ...given }, call) {
    await requireReviewable(call);
    const claim = claims.get(caseId);
    // An explicit model wins. Otherwise the agent that claimed the case gets the model of its
    // claim, and any other caller its client name. An agent that claimed with "m-2" and resolves
    // without a model is thus recorded with "m-2".
    const model = given.model ?? (claim?.agent === call.agent ? claim.model : call.clientName);
    // The order of the spreads matters: model comes last and replaces the one in given, which is
    // undefined when the agent left it out.
    const answer = await sendRendererCommand('review.resolve', { ...given, ...heldCase(caseId, call), model });
    // Reached only once the page has answered. After an error the claim and its model remain for
    // another try.
    claims.delete(caseId);
    return jsonResult(answer);
  },
});

const getHistory = defineTool({
  name: 'vandrel_amblet_get_review_history',
  title: 'Get review decisions',
  description:
    'Reads what was decided about records before, newest first: when, by whom, why, and the verdict on each link. ' +
    'Entities merge and split, records stay: for the history of an entity, name its records.',
  input: z.object({
    recordIds: z.array(filledText).min(1),
    limit: z.int().min(1).max(100).optional(),
    cursor,
  }),
  // Works on record ids and needs no claim, so neither heldCase nor claims plays a part.
  async run(args, call) {
    await requireReviewable(call);
    return jsonResult(await sendRendererCommand('review.history', args));
  },
});

export const reviewTools = [listCases, getCase, createCase, claimCase, releaseCase, resolveCase, getHistory];
