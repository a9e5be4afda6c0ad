/**
 * `keep` and `reject` say whether two records are one party. With `unlink` the link was rejected while others held the
 * two together: no rule makes it again, but it keeps nobody apart.
 */
export type Verdict = 'keep' | 'reject' | 'unlink';

export function isLinkRejected(verdict: Verdict | undefined): boolean {
  return verdict === 'reject' || verdict === 'unlink';
}
