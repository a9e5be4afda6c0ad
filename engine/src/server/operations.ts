/*
 * Builds the object whose methods answer the root fields of the schema. A method fills in what the
 * input leaves out, asks the engine and shapes its answer; records to be submitted are read and
 * prepared here first, so the engine gets them ready for use. Lookups and searches go through
 * `engine.read` along with the caller, and the events of `entityEvents` come from `eventsOf`.
 * Entities pass through `entityAnswer`, which parses the stored texts of their records. Every
 * method is wrapped by `operation`, which decides what a caller learns of a failure.
 */
import type { GraphQLSchema } from 'graphql';
import {
  EngineError,
  type EntityView,
  type LinkVerdict,
  type RecordTexts,
  type RecordView,
  type ReviewActor,
} from '../engine.ts';
import type { RuleBook } from '../matching/rule-book.ts';
import { prepareRecord } from '../prepared-record.ts';
import type { RecordContent } from '../record.ts';
import type { Caller, EngineClient } from './engine-calls.ts';
import { eventsOf } from './event-stream.ts';
import { logUnexpected } from './log.ts';
import { checkRecordIDs, type RecordInput, type RecordReader, type SearchInput } from './record-input.ts';
import { RecordInsights, recordFieldsOf } from './record-insights.ts';
import { numberBetween, quoted, refuse } from './refusal.ts';
import { isSelected, partsOfEntities, type Selected } from './selection.ts';

interface Maybe {
  [member: string]: string | null | undefined;
}

/** Called like a resolver of the general executor. */
export type Operation = (args: object, caller: Caller | undefined, selected: Selected) => Promise<unknown>;

/** The root object of every operation: a method for each root field of the schema. */
export type Operations = ReturnType<typeof operationsOf>;

export function operationsOf(
  engine: EngineClient,
  { schema, rules, read }: { schema: GraphQLSchema; rules: RuleBook; read: RecordReader },
) {
  // Worked out once for the schema and shared by the insights of all entities.
  const recordFields = recordFieldsOf(schema);
  /** What answers can't do without. It is missing only where a record was damaged on the disk. */
  const required = rules.useCase === 'person' ? { address: {} } : {};
  // The defaults stand first in each spread, so stored members replace them. If the normalized
  // text can't be parsed, the rules work it out again from the content.
  const readRecord = (texts: RecordTexts): RecordView => {
    const content: RecordContent = { source: '', ...required, ...JSON.parse(texts.content) };
    try {
      return { ...content, normalized: { ...required, ...JSON.parse(texts.normalized) } };
    } catch {
      // Damaged as well: one record must not keep all that is shown with it from its users.
      return { ...content, normalized: rules.normalized(content) };
    }
  };
  // Records that came without texts are skipped in parsing. If none had any, the engine's own list
  // is passed on and the insights count over an empty group.
  const entityAnswer = (entity: EntityView) => {
    const read = entity.records.flatMap(({ texts }) => (texts ? [readRecord(texts)] : []));
    return {
      ...entity,
      records: read.length > 0 ? read : entity.records,
      duplicates: {},
      recordInsights: new RecordInsights(read, recordFields),
    };
  };
  // An entity that was not found stays null inside the answer: `{ entity: null }` and no error.
  const entityOrNull = (entity: EntityView | null) => ({ entity: entity && entityAnswer(entity) });

  /** Keeps what went wrong inside from the caller. */
  const operation =
    <Args, Answer>(run: (args: Args, caller: Caller | undefined, selected: Selected) => Answer | Promise<Answer>) =>
    async (args: Args, caller: Caller | undefined, selected: Selected): Promise<Answer> => {
      // `await` is needed here: without it a rejected promise would leave the `try` before it
      // fails, and its error would reach the caller unchanged. As `run` is called inside too,
      // methods that aren't async may simply throw.
      try {
        return await run(args, caller, selected);
      } catch (error) {
        // An EngineError is meant for the caller and keeps its message. Anything else is logged
        // and replaced by a general one.
        if (error instanceof EngineError) throw error;
        logUnexpected(error);
        throw new EngineError('internal error');
      }
    };

  return {
    entity: operation(async ({ input }: { input: { id: string } }, caller, selected) =>
      entityOrNull(await engine.read(caller, 'entity', input.id, partsOfEntities(selected, 'entity'))),
    ),

    entityByRecord: operation(async ({ input }: { input: { id: string } }, caller, selected) =>
      entityOrNull(await engine.read(caller, 'entityByRecord', input.id, partsOfEntities(selected, 'entity'))),
    ),

    recordEntities: operation(
      async ({ input }: { input?: { cursor?: string | null; limit?: number | null } | null }) => {
        // An absent limit and a null one both mean 1,000.
        const limit = numberBetween(input?.limit, { ifAbsent: 1_000, min: 1, max: 10_000 }, 'input.limit');
        // The engine counts places as numbers, the schema hands them out as texts. A `next` of
        // 1000 leaves as "1000", and `placeOf` turns it back into 1000 for the following page;
        // null tells that no page follows.
        const { next, ...page } = await engine.call('recordEntities', placeOf(input?.cursor), limit);
        return { ...page, nextCursor: next === null ? null : String(next) };
      },
    ),

    search: operation(
      async (
        {
          input,
        }: {
          input: {
            parameters: SearchInput;
            page?: number | null;
            pageSize?: number | null;
            searchRules?: string | null;
          };
        },
        caller,
        selected,
      ) => {
        // Checked before it is known whether it is needed, so a wrong page size is treated alike
        // for all selections. If only `totalCount` is selected, the engine is asked for a page of
        // 0 entities.
        const pageSize = numberBetween(input.pageSize, { ifAbsent: 20, min: 1, max: 1_000 }, 'input.pageSize');
        // The arguments are worked out first: parameters that `read.search` refuses never reach
        // the engine.
        const { totalCount, entities } = await engine.read(caller, 'search', read.search(input.parameters), {
          page: numberBetween(input.page, { ifAbsent: 1, min: 1, max: Infinity }, 'input.page'),
          pageSize: isSelected(selected, 'entities') ? pageSize : 0,
          searchRules: input.searchRules ?? 'default',
          parts: partsOfEntities(selected, 'entities'),
        });
        return { totalCount, entities: entities.map(entityAnswer) };
      },
    ),

    metrics: operation(async () => ({ assemblyStatus: await engine.call('assemblyStatus') })),

    reviewCases: operation(
      ({
        input,
      }: {
        /**
         * Null and absent mean the same for each member: open cases, from the start, 50 at most.
         */
        input?: { status?: 'OPEN' | 'CLAIMED' | null; cursor?: string | null; limit?: number | null } | null;
      }) =>
        engine.call('reviewCases', {
          status: input?.status ?? 'OPEN',
          cursor: input?.cursor ?? null,
          limit: numberBetween(input?.limit, { ifAbsent: 50, min: 1, max: 100 }, 'input.limit'),
        }),
    ),

    reviewDecisions: operation(
      ({ input }: { input: { recordIDs: string[]; cursor?: string | null; limit?: number | null } }) =>
        engine.call('reviewDecisions', {
          recordIDs: input.recordIDs,
          cursor: input.cursor ?? null,
          limit: numberBetween(input.limit, { ifAbsent: 50, min: 1, max: 100 }, 'input.limit'),
        }),
    ),

    entityStreamEvents: operation(async ({ input }: { input: { limit?: number | null } }) => ({
      events: await engine.call(
        'entityStreamEvents',
        numberBetween(input.limit, { ifAbsent: 10, min: 1, max: 1_000 }, 'input.limit'),
      ),
    })),

    submit: operation(async ({ input }: { input: { records: RecordInput[] } }) => {
      // Each entry holds the content as read, for the answer, beside the prepared form, for the
      // engine.
      const records = read.records(input.records).map((content) => ({ content, ...prepareRecord(rules, content) }));
      const { recordsAdded } = await engine.call(
        'submit',
        records.map(({ prepared }) => prepared),
      );
      // The records are answered from the request, in its order, with their normalized copy; only
      // the count comes from the engine.
      return { recordsAdded, records: records.map(({ content, normalized }) => ({ ...content, normalized })) };
    }),

    submitWithPreview: operation(
      async ({ input }: { input: { records: RecordInput[]; dryRun?: boolean | null } }, _caller, selected) => {
        // Unlike in `submit`, only the prepared form is kept, since the answer is made of the
        // engine's entities.
        const records = read.records(input.records).map((content) => prepareRecord(rules, content).prepared);
        const parts = partsOfEntities(selected, 'entities');
        // Only an explicit true makes a dry run; null and absent both submit.
        const entities = await engine.call('submitWithPreview', records, input.dryRun === true, parts);
        return { entities: entities.map(entityAnswer) };
      },
    ),

    disassemble: operation(({ input }: { input: { recordIDs: string[]; meta?: Maybe | null } }) => {
      // Throws on the first bad ID, so the engine sees either the whole list or nothing.
      checkRecordIDs(input.recordIDs, 'input.recordIDs');
      const { user, reason } = input.meta ?? {};
      // Leaves out members that are null, absent or empty: `{ user: 'ann', reason: '' }` is passed
      // on as `{ user: 'ann' }`.
      return engine.call('disassemble', input.recordIDs, { ...(user && { user }), ...(reason && { reason }) });
    }),

    createReviewCase: operation(({ input }: { input: { entityID: string; otherEntityID?: string | null } }) =>
      engine.call('createReviewCase', input.entityID, input.otherEntityID ?? null),
    ),

    claimReviewCase: operation(({ input }: { input: { id: string; actor: ReviewActor } }) =>
      engine.call('claimReviewCase', input.id, input.actor),
    ),

    releaseReviewCase: operation(({ input }: { input: { id: string; lock?: string | null } }) =>
      engine.call('releaseReviewCase', input.id, input.lock ?? null),
    ),

    resolveReviewCase: operation(
      ({
        input,
      }: {
        /**
         * The members go to the engine as they are, apart from an absent reason, which becomes
         * null.
         */
        input: { id: string; lock: string; verdicts: LinkVerdict[]; actor: ReviewActor; reason?: string | null };
      }) => engine.call('resolveReviewCase', { ...input, reason: input.reason ?? null }),
    ),

    acknowledgeEntityStreamEvents: operation(({ input }: { input: { ackTokens: string[] } }) =>
      engine.call('acknowledgeEntityStreamEvents', input.ackTokens),
    ),

    entityEvents: operation(({ after }: { after?: string | null }) => eventsOf(engine, after ?? null)),
  };
}

/**
 * The reverse of what `recordEntities` does with `next`. No cursor means the start of the list,
 * place 0, while an empty text is refused like any other that isn't made of digits.
 */
function placeOf(cursor: string | null | undefined): number {
  if (cursor == null) return 0;
  // Fifteen digits at most stay below 2^53, so `Number` gives back exactly the place that was
  // written.
  if (!/^\d{1,15}$/.test(cursor)) refuse('input.cursor', `${quoted(cursor)} is no cursor of this list`);
  return Number(cursor);
}
