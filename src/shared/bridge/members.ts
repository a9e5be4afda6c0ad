import type { z } from 'zod';

type Call = (...args: never[]) => unknown;
type SchemaOf<Args extends unknown[]> = { [Index in keyof Args]-?: z.ZodType<Args[Index]> };

/**
 * What reaches a handler of the main process. `Signature` is how the page calls it, `Payload` what the handler gets;
 * the schemas bring the one into the shape of the other.
 */
export interface Handled<Signature extends Call = Call, Payload extends unknown[] = unknown[]> {
  /** Throws a `PayloadError` for arguments that don't fit. */
  parse(args: unknown[]): Payload;
  signature?: Signature;
}

export interface Request<Signature extends Call = Call, Payload extends unknown[] = unknown[]>
  extends Handled<Signature, Payload> {
  kind: 'request';
}

/** A message whose sender waits for no answer. */
export interface OneWay<Signature extends Call = Call> extends Handled<Signature, Parameters<Signature>> {
  kind: 'one-way';
}

/** Something that the main process tells every page. */
export interface Event<Payload = unknown> {
  kind: 'event';
  payload?: Payload;
}

/** Answered in the page's process itself. */
export interface Local<Signature extends Call = Call> {
  kind: 'local';
  signature?: Signature;
}

export type Member = Request | OneWay | Event | Local;

export class PayloadError extends Error {
  override readonly name = 'PayloadError';
}

function checked<T>(schema: z.ZodType<T>, value: unknown): T {
  const result = schema.safeParse(value);
  if (result.success) return result.data;
  const issues = result.error.issues.map(({ path, message }) =>
    path.length ? `${path.join('.')}: ${message}` : message,
  );
  throw new PayloadError(issues.join('; '));
}

/** A call whose arguments reach the handler one by one, each through its schema. */
export const request = <Signature extends Call>(
  ...schemas: SchemaOf<Parameters<Signature>>
): Request<Signature, Parameters<Signature>> => ({
  kind: 'request',
  parse: (args) =>
    (schemas as z.ZodType[]).map((schema, index) => checked(schema, args[index])) as Parameters<Signature>,
});

/** A call whose arguments reach the handler as one record. */
export const packed = <Signature extends Call, Payload>(
  schema: z.ZodType<Payload>,
  pack: (...args: Parameters<Signature>) => Payload,
): Request<Signature, [Payload]> => ({
  kind: 'request',
  parse: (args) => [checked(schema, pack(...(args as Parameters<Signature>)))],
});

export const oneWay = <Signature extends Call>(...schemas: SchemaOf<Parameters<Signature>>): OneWay<Signature> => ({
  ...request<Signature>(...schemas),
  kind: 'one-way',
});

export const event = <Payload>(): Event<Payload> => ({ kind: 'event' });
export const local = <Signature extends Call>(): Local<Signature> => ({ kind: 'local' });
