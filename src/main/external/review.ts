/*
 * Sends one review operation to an instance, with a document and an input that fit the
 * capabilities in its schema. What can't be expressed there without changing its meaning fails
 * before anything is sent.
 */
import type { ExternalSchema } from '../../shared/external-schema.ts';
import type { ExternalReview } from '../../shared/ipc-contracts/external.ts';
import { reviewDocuments } from '../../shared/review-query.ts';
import { tellInstanceChanged } from './changed-instance.ts';
import { type InstanceTarget, instanceGraphql } from './transport.ts';

const NO_MANUAL_JOIN = 'This instance cannot review two entities together. It needs a newer Vandrel version.';

/** Older instances refuse what they don't know. */
export async function reviewAtInstance(
  target: InstanceTarget,
  { capabilities }: ExternalSchema,
  { op, input }: ExternalReview,
): Promise<{ [field: string]: unknown }> {
  const { reviewDeferred: deferred, reviewManualJoin: manualJoin } = capabilities;
  // A case for the first entity alone isn't what was asked for.
  if (op === 'create' && !manualJoin && input.otherEntityID) throw new Error(NO_MANUAL_JOIN);
  // candidateEntityIDs is held back only for a release where deferring isn't supported; each other
  // operation sends its input whole.
  const { candidateEntityIDs, ...known } = input;
  const document = reviewDocuments({ deferred, manualJoin, exclusions: false, openLinks: false })[op];
  const answer = await instanceGraphql<{ [field: string]: unknown }>(target, document, {
    input: op === 'release' && !deferred ? known : input,
  });
  // A refusal has thrown before this line, so only a resolve that was answered is told as a
  // change.
  if (op === 'resolve') tellInstanceChanged();
  return answer;
}
