/*
 * Answers GraphQL requests from records kept in memory, with the schema file beside it and one
 * object of resolvers. Entities aren't stored: `entityOf` works them out from the records and the
 * cuts at each question, so a submitted record or a resolved case shows in the next answer.
 * Records, cuts, cases and decisions live in the closure of one start, so two deployments share
 * nothing of them. Requests arrive through `startDeployment`, which gets one function from a
 * request body to an answer.
 */
import { randomUUID } from 'node:crypto';
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { buildSchema, type GraphQLScalarType, graphql, isScalarType } from 'graphql';
import { type Answer, startDeployment } from './deployment.ts';

interface OlderRecord {
  id: string;
  data_source: string;
  name: { given?: string; family?: string };
  born?: string;
  email?: string;
  home: object;
  /**
   * Not part of what is submitted: `submit` adds it, and `entityOf` sorts by it.
   */
  entry: number;
}

interface Verdict {
  a: string;
  b: string;
  keep: boolean;
}

/**
 * Each key has to be a scalar of the schema file, or `olderSchema` throws at the start. The
 * patterns look at the form alone, not at the calendar.
 */
const scalarForms: { readonly [name: string]: RegExp } = {
  Date: /^\d{4}-\d\d-\d\d$/,
  Moment: /^\d{4}-\d\d-\d\dT\d\d:\d\d:\d\d(\.\d+)?Z$/,
};

function olderSchema() {
  const schema = buildSchema(readFileSync(join(import.meta.dirname, 'older-schema.graphql'), 'utf8'));
  for (const [name, form] of Object.entries(scalarForms)) {
    const scalar = schema.getType(name);
    if (!isScalarType(scalar)) throw new Error(`no scalar ${name}`);
    // A scalar built from schema text takes any value by default, so the check is put on the built
    // type. The error then reaches the client as a GraphQL error, before a resolver runs.
    (scalar as GraphQLScalarType<string>).coerceInputValue = (value) => {
      if (typeof value === 'string' && form.test(value)) return value;
      throw new Error(`${JSON.stringify(value)} is no ${name}`);
    };
  }
  return schema;
}

/**
 * A GraphQL service of years ago: no pages, no total, no joins that are held back, names in a block, the source called
 * `data_source`, and scalars of its own. It joins records of one name with the same birthday or address.
 */
export function startOlderDeployment(options?: Parameters<typeof startDeployment>[1]) {
  const schema = olderSchema();
  const records = new Map<string, OlderRecord>();
  // Pairs of record ids that a verdict has parted, sorted and joined by a comma, so that `b` with
  // `a` and `a` with `b` are both `a,b`.
  const cut = new Set<string>();
  const cases = new Map<string, { id: string; entityID: string; recordIDs: string[]; claimedBy?: object }>();
  const decisions: object[] = [];

  const keyOf = ({ name }: OlderRecord) => `${name.given} ${name.family}`.toLowerCase();
  // The `undefined` checks matter: without them, two records of one name that both lack a birthday
  // would count as having the same one.
  const isOneParty = (a: OlderRecord, b: OlderRecord) =>
    keyOf(a) === keyOf(b) &&
    ((a.born !== undefined && a.born === b.born) || (a.email !== undefined && a.email === b.email)) &&
    !cut.has([a.id, b.id].sort().join());

  function entityOf(id: string) {
    const first = records.get(id);
    if (!first) return null;
    const found = new Set([first]);
    const edges: string[] = [];
    // A Set also visits what is added while it is iterated, so joins carry on: if 1 and 2 share a
    // birthday, and 2 and 3 an email, asking for 1 finds all three. Each record is added once,
    // with one edge, so three records have two edges.
    for (const one of found) {
      for (const other of records.values()) {
        if (other === one || found.has(other) || !isOneParty(one, other)) continue;
        found.add(other);
        edges.push(`${one.id}:${other.id}:SAME_NAME`);
      }
    }
    // The earliest record names the entity, so the id is the same whichever member was asked for.
    // `found` holds at least the first record, hence the `!`.
    const members = [...found].sort((a, b) => a.entry - b.entry);
    return { id: `e-${members[0]!.id}`, records: members, edges };
  }

  // Compares part by part, so `{ name: { family: 'moss' } }` finds "Moss" whatever the other
  // fields hold. An empty string or an empty object asks for nothing and matches; a field that the
  // record lacks is compared as "undefined".
  const includes = (value: unknown, wanted: unknown): boolean =>
    typeof wanted === 'object' && wanted !== null
      ? Object.entries(wanted).every(([name, part]) => includes((value as { [name: string]: unknown })?.[name], part))
      : wanted === '' || String(value).toLowerCase() === String(wanted).toLowerCase();

  const caseAnswer = ({ id, entityID, recordIDs, claimedBy }: NonNullable<ReturnType<typeof cases.get>>) => ({
    id,
    entityID,
    recordIDs,
    status: claimedBy ? 'CLAIMED' : 'OPEN',
    createdAt: '2026-12-30T04:29:04Z',
    candidates: [
      {
        entityID,
        links: (entityOf(recordIDs[0]!)?.edges ?? []).map((edge) => {
          // Takes apart the text that `entityOf` has put together, so record ids must not contain
          // a colon. This `id` is the rule's and hides the case's.
          const [a, b, id] = edge.split(':');
          return { a, b, rules: [{ id, score: 0.5 }] };
        }),
      },
    ],
    claimedBy: claimedBy ?? null,
    claimedAt: claimedBy ? '2026-12-30T04:29:04Z' : null,
  });

  // biome-ignore lint/suspicious/noExplicitAny: the schema has checked the input
  const operations: { [field: string]: (args: { input: any }) => unknown } = {
    search({ input: { parameters } }) {
      const hits = [...records.values()].filter((record) => includes(record, parameters));
      // Several hits may lie in one entity; the map by entity id answers it once.
      const entities = new Map(hits.map(({ id }) => entityOf(id)!).map((entity) => [entity.id, entity]));
      return { entities: [...entities.values()] };
    },
    // What follows `e-` is a record id, and any member leads to the entity: `e-m2` still finds it
    // when m1 has become its first record.
    entity: ({ input: { id } }) => ({ entity: entityOf(id.replace('e-', '')) }),
    entityByRecord: ({ input: { id } }) => ({ entity: entityOf(id) }),
    metrics: () => ({ assemblyStatus: { state: 'READY', estimatedTimeRemaining: 0 } }),
    submit({ input }) {
      const before = records.size;
      for (const record of input.records) records.set(record.id, { ...record, entry: records.size });
      // A known id replaces its record without adding to the size, so it isn't counted.
      return { recordsAdded: records.size - before };
    },
    reviewCases({ input }) {
      const shown = [...cases.values()].map(caseAnswer).filter(({ status }) => status === (input?.status ?? 'OPEN'));
      // Counted over all cases, whichever status was asked for.
      return { openCount: [...cases.values()].filter(({ claimedBy }) => !claimedBy).length, cases: shown };
    },
    reviewDecisions: () => ({ decisions }),
    createReviewCase({ input: { entityID } }) {
      const entity = entityOf(entityID.replace('e-', ''));
      if (!entity) throw new Error(`no entity ${entityID}`);
      // An entity id has at most one case, so asking again answers the same one with `created:
      // false`.
      const known = [...cases.values()].find((one) => one.entityID === entityID);
      const one = known ?? { id: randomUUID(), entityID, recordIDs: entity.records.map(({ id }) => id) };
      cases.set(one.id, one);
      return { created: !known, case: caseAnswer(one) };
    },
    claimReviewCase({ input: { id, actor } }) {
      const one = cases.get(id);
      if (!one) throw new Error(`no case ${id}`);
      one.claimedBy = actor;
      return { entityID: one.entityID, lock: `lock-${id}`, stale: false };
    },
    releaseReviewCase({ input: { id } }) {
      const one = cases.get(id);
      if (one) delete one.claimedBy;
      return { released: one !== undefined };
    },
    resolveReviewCase({ input: { id, verdicts, actor, reason } }) {
      // A cut outlives its case: from now on `isOneParty` denies the pair, though a third record
      // that matches both still holds them together.
      for (const { a, b, keep } of verdicts as Verdict[]) if (!keep) cut.add([a, b].sort().join());
      decisions.unshift({ id, decidedAt: '2026-12-30T04:29:04Z', reason, actor, verdicts });
      return { triggered: cases.delete(id) };
    },
  };

  return startDeployment(async (body): Promise<Answer> => {
    const { query, variables, operationName } = JSON.parse(body);
    // The root fields are functions of `operations`, which graphql calls with the arguments, so
    // their names must be those of the schema. What they throw ends up in `errors` of the result,
    // and the status stays 200.
    const result = await graphql({
      schema,
      source: query,
      rootValue: operations,
      variableValues: variables,
      operationName,
    });
    return { status: 200, body: JSON.stringify(result) };
  }, options);
}
