import {
  dataOf,
  type GraphqlBody,
  graphqlPostRaw,
  type PostOptions,
  type RawAnswer,
  refusalOf,
} from '../saas/graphql-post.ts';

/** Where an instance answers, and as whom it is asked. */
export interface InstanceTarget {
  readonly apiUrl: string;
  /**
   * Gives the token of a call; none tells nothing about who asks. With one that the instance has refused it gives a newer
   * one, or none where no other would help.
   */
  token(refused?: string): Promise<string | undefined>;
  /** Told of each call that wasn't given up: why the instance couldn't be asked, or nothing when it has answered. */
  onCall?(failure?: unknown): void;
}

const REFUSED: readonly number[] = [401, 403];
/** No answer at all, or that of a gateway whose service is gone. */
const GONE: readonly number[] = [0, 502, 503, 504];

/** The answer as it came, errors included. It fails only when there is no token to ask with. */
export async function instanceGraphqlRaw(
  target: InstanceTarget,
  body: GraphqlBody,
  options?: PostOptions,
): Promise<RawAnswer> {
  try {
    const answer = await ask(target, body, options);
    target.onCall?.(GONE.includes(answer.status) ? refusalOf(answer) : undefined);
    return answer;
  } catch (error) {
    if (!options?.signal?.aborted) target.onCall?.(error);
    throw error;
  }
}

async function ask({ apiUrl, token }: InstanceTarget, body: GraphqlBody, options?: PostOptions): Promise<RawAnswer> {
  const first = await token();
  const answer = await graphqlPostRaw(apiUrl, first, body, options);
  if (first === undefined || !REFUSED.includes(answer.status)) return answer;
  const renewed = await token(first);
  return renewed === undefined ? answer : graphqlPostRaw(apiUrl, renewed, body, options);
}

/** The type of the answer follows from the document; a refusal is thrown. */
export async function instanceGraphql<Data>(
  target: InstanceTarget,
  query: string,
  variables?: object,
  options?: PostOptions,
): Promise<Data> {
  return dataOf<Data>(await instanceGraphqlRaw(target, { query, ...(variables && { variables }) }, options));
}
