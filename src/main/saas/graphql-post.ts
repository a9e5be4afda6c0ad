import { messageOf } from '../../shared/error-message.ts';
import { isObject } from '../../shared/is-object.ts';
import { request } from '../internet/request.ts';

// GraphQL over the internet: the account's API, and instances that run elsewhere.

/** Longer than the platform waits. */
const CHANGE_TIMEOUT_MS = 600_000;

interface GraphqlError {
  message?: string;
  path?: (string | number)[];
}

interface RawAnswer {
  /** 0 when none came. */
  status: number;
  body: { data?: unknown; errors?: GraphqlError[] };
}

/** The call has failed at the server, or on its way there. */
export class SaasApiError extends Error {
  override readonly name = 'SaasApiError';
  /** That of the answer; 0 when none came. */
  readonly status: number;

  constructor(status: number, message: string) {
    super(message);
    this.status = status;
  }
}

/** Never fails: what went wrong is the answer's error. Without a token, nothing is said about who asks. */
export async function graphqlPostRaw(
  address: string,
  token: string | undefined,
  body: { query: string; variables?: object },
): Promise<RawAnswer> {
  const failed = (status: number, message: string) => ({ status, body: { errors: [{ message }] } });
  // A change that nobody waits for any more may happen all the same.
  const isChange = /^\s*mutation\b/.test(body.query);
  try {
    const response = await request(address, {
      body,
      ...(token !== undefined && { headers: { authorization: `Bearer ${token}` } }),
      ...(isChange && { timeoutMs: CHANGE_TIMEOUT_MS }),
    });
    const received = (await response.text()).trim();
    const answer = received ? parsed(received) : {};
    return isObject(answer)
      ? { status: response.status, body: answer }
      : failed(response.status, `malformed response (HTTP ${response.status})`);
  } catch (error) {
    return failed(0, `could not reach ${address}: ${messageOf(error)}`);
  }
}

function parsed(json: string): unknown {
  try {
    return JSON.parse(json);
  } catch {
    return undefined;
  }
}

/** The type of the answer follows from the document. */
export async function graphqlPost<Data>(
  address: string,
  token: string | undefined,
  query: string,
  variables?: object,
): Promise<Data> {
  const { status, body } = await graphqlPostRaw(address, token, { query, ...(variables && { variables }) });
  if (body.errors?.length) throw new SaasApiError(status, describeErrors(body.errors));
  if (status < 200 || status > 299) throw new SaasApiError(status, `HTTP ${status}`);
  if (!body.data) throw new SaasApiError(status, 'response carried no data');
  return body.data as Data;
}

function describeErrors(errors: GraphqlError[]): string {
  return errors
    .map(({ message = 'unknown error', path }) => (path?.length ? `${message} (path: ${path.join('.')})` : message))
    .join(' ')
    .trim();
}
