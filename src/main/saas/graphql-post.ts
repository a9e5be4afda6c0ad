import { messageOf } from '../../shared/error-message.ts';
import { isObject } from '../../shared/is-object.ts';
import { shownAddress } from '../../shared/shown-address.ts';
import { RequestError, request } from '../internet/request.ts';
import { parsedJson } from '../parsed-json.ts';

// GraphQL over the internet: the account's API, and instances that run elsewhere.

const CHANGE_TIMEOUT_MS = 300_000;
/** An entity of 40,000 records takes 60 MB. */
const MAX_ANSWER_BYTES = 400 * 1024 * 1024;

interface GraphqlError {
  message?: string;
  path?: (string | number)[];
}

export interface RawAnswer {
  /** 0 when none came. */
  status: number;
  body: { data?: unknown; errors?: GraphqlError[] };
  /** When a server that is busy wants to be asked again, as its header says it. */
  retryAfter?: string;
}

export interface GraphqlBody {
  query: string;
  variables?: object;
  operationName?: string;
}

export interface PostOptions {
  signal?: AbortSignal | undefined;
  /** Changes have all the time that the platform gives, unless they can safely be sent again. */
  timeoutMs?: number;
}

/** Begins what is said of an answer that isn't GraphQL's. */
export const MALFORMED = 'malformed response';

const REDIRECTS: readonly number[] = [301, 302, 303, 307, 308];
export const isRedirect = (status: number): boolean => REDIRECTS.includes(status);

/** The call has failed at the server, or on its way there. */
export class SaasApiError extends Error {
  override readonly name = 'SaasApiError';
  /** That of the answer; 0 when none came. */
  readonly status: number;
  /** When a server that is busy wants to be asked again, as its header says it. */
  readonly retryAfter: string | null;

  constructor(status: number, message: string, retryAfter: string | null = null) {
    super(message);
    this.status = status;
    this.retryAfter = retryAfter;
  }
}

/**
 * Fails only when it is cancelled: what went wrong is the answer's error. Without a token, nothing is said about who asks.
 */
export async function graphqlPostRaw(
  address: string,
  token: string | undefined,
  body: GraphqlBody,
  { signal, timeoutMs }: PostOptions = {},
): Promise<RawAnswer> {
  const failed = (status: number, message: string): RawAnswer => ({ status, body: { errors: [{ message }] } });
  // A change that nobody waits for any more may happen all the same.
  const limitMs = timeoutMs ?? (/^\s*mutation\b/.test(body.query) ? CHANGE_TIMEOUT_MS : undefined);
  try {
    const response = await request(address, {
      body,
      maxBytes: MAX_ANSWER_BYTES,
      ...(token !== undefined && { headers: { authorization: `Bearer ${token}` } }),
      ...(limitMs !== undefined && { timeoutMs: limitMs }),
      ...(signal && { signal }),
    });
    const location = isRedirect(response.status) && response.headers.get('location');
    if (location) {
      return failed(response.status, `redirected to ${shownAddress(URL.parse(location, address)?.href ?? location)}`);
    }
    const received = (await response.text()).trim();
    const parsed = received ? parsedJson(received) : {};
    const answer: RawAnswer = isObject(parsed)
      ? { status: response.status, body: parsed }
      : failed(response.status, `${MALFORMED} (HTTP ${response.status})`);
    const retryAfter = response.headers.get('retry-after');
    return retryAfter === null ? answer : { ...answer, retryAfter };
  } catch (error) {
    signal?.throwIfAborted();
    // It has answered: that isn't the same as being gone.
    if (error instanceof RequestError && error.code === 'too-large') return failed(200, error.message);
    return failed(0, `could not reach ${shownAddress(address)}: ${messageOf(error)}`);
  }
}

/** The type of the answer follows from the document. */
export async function graphqlPost<Data>(
  address: string,
  token: string | undefined,
  query: string,
  variables?: object,
): Promise<Data> {
  return dataOf(await graphqlPostRaw(address, token, { query, ...(variables && { variables }) }));
}

/** What was asked for; a refusal is thrown with its reasons. */
export function dataOf<Data>(answer: RawAnswer): Data {
  const refusal = refusalOf(answer);
  if (refusal) throw refusal;
  return answer.body.data as Data;
}

export function refusalOf({ status, body, retryAfter }: RawAnswer): SaasApiError | undefined {
  if (body.errors?.length) return new SaasApiError(status, describeErrors(body.errors), retryAfter);
  if (status < 200 || status > 299) return new SaasApiError(status, `HTTP ${status}`, retryAfter);
  return body.data ? undefined : new SaasApiError(status, 'response carried no data');
}

/** Gateways in front of a service answer texts, or a single one, in place of GraphQL's errors. */
function describeErrors(errors: GraphqlError[] | string[] | string): string {
  const texts = [errors].flat().map((error) => {
    if (typeof error === 'string') return error;
    const { message = 'unknown error', path } = error;
    return path?.length ? `${message} (path: ${path.join('.')})` : message;
  });
  return texts.join(' ').trim();
}
