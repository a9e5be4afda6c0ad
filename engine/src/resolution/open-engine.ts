import { type Engine, EngineError, type EngineOptions, type EntityPart, type EntityView } from '../engine.ts';
import type { PreparedRecord } from '../prepared-record.ts';
import { BackgroundLinking } from './background-linking.ts';
import { Chains } from './chains.ts';
import { Changes } from './changes.ts';
import { type Bond, Edges } from './edges.ts';
import { EntityGraph, type Member } from './entity-graph.ts';
import { EntityReader } from './entity-reader.ts';
import { EventLog } from './event-log.ts';
import { Linker } from './linking.ts';
import { loadPlaces, loadValues } from './loading.ts';
import { PairTable } from './pair-table.ts';
import { ReadAhead } from './read-ahead.ts';
import { RecordStore } from './record-store.ts';
import { Removal } from './removal.ts';
import { Requests, refusalOf } from './requests.ts';
import { ReviewClaims } from './review-claims.ts';
import { ReviewDecisions } from './review-decisions.ts';
import { ReviewQuestions } from './review-questions.ts';
import { ReviewQueue } from './review-queue.ts';
import { Settlement } from './settlement.ts';
import { Silence } from './silence.ts';
import { isDiskFull, Store, StoreError } from './store.ts';
import { Submissions } from './submissions.ts';
import { ToldApart } from './told-apart.ts';
import { Turns } from './turns.ts';
import { Unjudged } from './unjudged.ts';
import type { Verdict } from './verdict.ts';
import { WaitingRecords } from './waiting-records.ts';

/** While more records than these wait to be linked, answers wait too. */
const BACKLOG = 5000;

/** How soon records that a full disk keeps from being linked are tried again. */
const ROOM_CHECK_MS = 2000;

/** Opens the data folder, or fails with a `StoreError`. The records follow: see `Engine.loaded`. */
export async function openEngine(options: EngineOptions): Promise<Engine> {
  const store = await Store.open(options.dataDir, options.ruleBook.useCase);
  try {
    return new LocalEngine(store, options);
  } catch (error) {
    store.close();
    throw store.explain(error);
  }
}

class LocalEngine implements Engine {
  readonly placed: Promise<void>;
  readonly loaded: Promise<void>;
  readonly #parts;
  readonly #turns: Turns;
  readonly #requests: Requests;
  readonly #onFailure: (error: unknown) => void;
  readonly #closing = new AbortController();
  readonly #silence = new Silence({
    onSilence: (isOver) => this.#settle({ isOver }),
    isAtRest: () => !this.#parts.waiting.count && this.#parts.unjudged.isNone,
  });
  #isSynced = false;
  #isDiskFull = false;

  constructor(store: Store, options: EngineOptions) {
    this.#onFailure = options.onFailure;
    this.#parts = assemble(store, options);
    this.#turns = new Turns({
      requests: () => this.#requests.carryOut(),
      step: (minRecords) => this.#step(minRecords),
      waiting: () => (this.#isHeldBack() ? 0 : this.#parts.waiting.count),
    });
    this.#requests = new Requests(this.#parts.changes, this.#parts.submissions, {
      makeRoom: () => store.makeRoom(),
      onWaiting: () => this.#turns.wake(),
    });
    const places = this.#loadPlaces();
    this.placed = places.then(() => {});
    this.loaded = places.then((loaded) => this.#loadValues(loaded));
    // Whoever asks for the store is told; nobody may have to.
    for (const part of [this.placed, this.loaded]) part.catch(() => {});
  }

  entity(id: string, parts: readonly EntityPart[]): EntityView | null {
    const entity = this.#parts.graph.entity(id);
    return entity ? this.#parts.reader.view(entity, parts) : null;
  }

  entityByRecord(recordID: string, parts: readonly EntityPart[]): EntityView | null {
    const entity = this.#parts.graph.record(recordID)?.entity;
    return entity ? this.#parts.reader.view(entity, parts) : null;
  }

  recordEntities: Engine['recordEntities'] = (from, limit) => ({
    ...this.#parts.graph.placedRecords(from, limit),
    timestamp: this.#parts.events.lastTimestamp,
  });

  search: Engine['search'] = (parameters, options) => this.#parts.reader.search(parameters, options);

  assemblyStatus(): ReturnType<Engine['assemblyStatus']> {
    const { waiting, events, linking, store, unjudged, settlement } = this.#parts;
    if (waiting.count || !unjudged.isNone) this.#refuseOnFullDisk("can't be linked");
    const isSettled = !waiting.count && unjudged.isNone && !settlement.isRunning;
    const isReady = isSettled && !this.#requests.isWaiting && events.isSent;
    if (isReady && !this.#isSynced) {
      // Whoever reads this takes the import for done: from here on it survives even a power cut.
      try {
        store.checkpoint();
      } catch (error) {
        if (error instanceof StoreError) this.#onFailure(error);
        throw refusalOf('records', error);
      }
      this.#isSynced = true;
    }
    return {
      state: isReady ? 'READY' : 'IN_PROGRESS',
      estimatedTimeRemaining: linking.minutesLeft(),
    };
  }

  async submit(records: readonly PreparedRecord[]): ReturnType<Engine['submit']> {
    const { added } = await this.#submit(records);
    return { recordsAdded: added };
  }

  async submitWithPreview(
    records: readonly PreparedRecord[],
    dryRun: boolean,
    parts: readonly EntityPart[],
  ): Promise<EntityView[]> {
    const { submissions, waiting, linking, changes, reader, settlement } = this.#parts;
    if (!dryRun) {
      const { members } = await this.#submit(records);
      await this.#turnOf(waiting.turnsDue);
      this.#refuseOnFullDisk("are stored, but can't be linked");
      if (!this.#closing.signal.aborted) await this.#requests.change(() => settlement.judgeNow(members));
      if (this.#closing.signal.aborted) {
        throw new EngineError('the records are stored, but the engine closes before it has linked them');
      }
      return reader.viewsOf(members, parts);
    }
    await this.loaded;
    await this.#turnOf(waiting.turnsDue);
    this.#closing.signal.throwIfAborted();
    this.#refuseOnFullDisk("can't be linked");
    return this.#requests.whenDue(() => {
      let members: Member[] = [];
      return changes.tryOut(
        () => {
          members = submissions.store(records).members;
          for (const added of waiting.takeAdded()) linking.link(added);
          settlement.judgeNow(members);
        },
        () => reader.viewsOf(members, parts),
      );
    });
  }

  disassemble: Engine['disassemble'] = (recordIDs, meta) =>
    this.#change(() => {
      const { removal, settlement } = this.#parts;
      const result = removal.remove(recordIDs, meta);
      settlement.judgeFew();
      return result;
    });

  reviewCases: Engine['reviewCases'] = ({ status, cursor, limit }) => this.#parts.queue.page(status, cursor, limit);

  reviewDecisions: Engine['reviewDecisions'] = ({ recordIDs, cursor, limit }) =>
    this.#parts.decisions.page(recordIDs, cursor, limit);

  createReviewCase: Engine['createReviewCase'] = (entityID, otherEntityID) =>
    this.#change(() => {
      const [entity, other] = [entityID, otherEntityID].map((id, index) => {
        const found = id === null ? null : this.#parts.graph.entity(id);
        if (found !== undefined) return found;
        throw new EngineError(`input.${index ? 'otherEntityID' : 'entityID'}: there is no entity "${id}"`);
      });
      return this.#parts.queue.create(entity!, other === entity ? null : other!);
    });

  claimReviewCase: Engine['claimReviewCase'] = (id, actor) => this.#change(() => this.#parts.claims.claim(id, actor));

  releaseReviewCase: Engine['releaseReviewCase'] = (id, lock) =>
    this.#change(() => this.#parts.claims.release(id, lock));

  resolveReviewCase: Engine['resolveReviewCase'] = async (resolution) => {
    const { decisions, settlement, unjudged } = this.#parts;
    const { triggered, members, parted } = await this.#change(() => {
      const decided = decisions.resolve(resolution);
      unjudged.addDecided(decided.members, decided.parted);
      settlement.noteDecided(decided.members);
      return decided;
    });
    if (!this.#closing.signal.aborted) {
      await this.#requests
        .change(() => {
          settlement.judgeDecided(members, parted);
          decisions.partRejected(members);
        })
        .catch((error) => {
          if (!(error instanceof EngineError)) throw error; // they are judged as soon as the disk has room
        });
    }
    return { triggered };
  };

  entityStreamEvents: Engine['entityStreamEvents'] = (limit) => this.#change(() => this.#parts.events.offer(limit));

  acknowledgeEntityStreamEvents: Engine['acknowledgeEntityStreamEvents'] = (ackTokens) =>
    this.#change(() => this.#parts.events.acknowledge(ackTokens));

  subscribe: Engine['subscribe'] = (onEvent, after) => this.#parts.events.subscribe(onEvent, after);

  async close(): Promise<void> {
    if (this.#closing.signal.aborted) return;
    this.#requests.carryOut();
    this.#closing.abort(new EngineError('the engine is closing'));
    this.#turns.stop();
    this.#silence.stop();
    this.#parts.linking.stop();
    this.#parts.events.close();
    await this.loaded.catch(() => {});
    this.#parts.store.close();
  }

  async #loadPlaces(): ReturnType<typeof loadPlaces> {
    const { store, graph, edges } = this.#parts;
    return this.#attemptToLoad(async () => {
      const places = await loadPlaces(store, { graph, signal: this.#closing.signal });
      edges.loadBonds();
      graph.settle();
      return places;
    });
  }

  async #loadValues({ members, unreadable }: Awaited<ReturnType<typeof loadPlaces>>): Promise<void> {
    const { store, graph, readAhead, claims, unjudged, waiting, changes, removal } = this.#parts;
    await this.#attemptToLoad(async () => {
      const unlinked = await loadValues(store, members, { graph, readAhead, signal: this.#closing.signal });
      claims.load();
      unjudged.load(members.values());
      const lostVersions = waiting.forgetUnreadable();
      if (lostVersions > 0) {
        console.error(`[engine] new versions of records that can't be read, and are left out: ${lostVersions}`);
      }
      waiting.load(unlinked);
      waiting.settle();
      if (unreadable > 0) {
        console.error(`[engine] records that can't be read, and are left out: ${unreadable}`);
        changes.run(() => removal.forgetUnreadable());
      }
      store.keepsReserve();
      if (!unjudged.isNone) this.#silence.restart();
      this.#turns.wake();
    });
  }

  async #attemptToLoad<T>(load: () => Promise<T>): Promise<T> {
    try {
      return await load();
    } catch (error) {
      if (!this.#closing.signal.aborted) this.#onFailure(this.#parts.store.explain(error));
      throw error;
    }
  }

  async #submit(records: readonly PreparedRecord[]): ReturnType<Requests['submit']> {
    const { waiting } = this.#parts;
    await this.loaded;
    this.#closing.signal.throwIfAborted();
    this.#refuseOnFullDisk("can't be stored");
    const stored = await this.#requests.submit(records);
    this.#isSynced = false;
    await this.#turnOf(waiting.turnsDue - BACKLOG);
    return stored;
  }

  /** Settles as well when no turns will come soon: who waited for them is to be told. */
  async #turnOf(turn: number): Promise<void> {
    if (!this.#isDiskFull && !this.#closing.signal.aborted) await this.#parts.linking.turnOf(turn);
  }

  async #change<T>(work: () => T): Promise<T> {
    await this.loaded;
    // Right before it joins the requests: once the engine closes, nobody carries them out.
    this.#closing.signal.throwIfAborted();
    this.#isSynced = false;
    const result = await this.#requests.change(work);
    if (!this.#parts.unjudged.isNone && !this.#closing.signal.aborted) this.#silence.begin();
    return result;
  }

  #isHeldBack(): boolean {
    const { settlement, waiting } = this.#parts;
    return this.#isDiskFull || settlement.holdsBack(waiting.count);
  }

  #step(minRecords: number): void {
    const { store, linking, waiting } = this.#parts;
    if (!waiting.count || this.#isHeldBack()) return;
    try {
      if (!store.keepsReserve()) this.#waitForRoom();
      // Records that trickle in hold up no import.
      else if (linking.step(minRecords)) this.#silence.begin();
      else this.#silence.restart();
    } catch (error) {
      this.#fail(error);
    }
  }

  /** No more records come, or they never stop: those that have come are judged. */
  #settle({ isOver }: { isOver: boolean }): void {
    const { settlement, store, unjudged, waiting } = this.#parts;
    if (settlement.isRunning || unjudged.isNone || this.#isDiskFull) return;
    if (!store.keepsReserve()) {
      this.#waitForRoom();
      return;
    }
    if (isOver && (waiting.count > 0 || this.#requests.isWaiting)) {
      this.#silence.restart();
      return;
    }
    settlement
      .run({ signal: this.#closing.signal, isUnending: !isOver })
      .catch((error) => this.#fail(error))
      .then((isDone) => {
        if (this.#closing.signal.aborted) return;
        if (!isDone) this.#silence.wasInterrupted();
        else if (unjudged.isNone) this.#silence.end();
        else this.#silence.begin();
        this.#turns.wake();
      });
  }

  #fail(error: unknown): void {
    if (this.#closing.signal.aborted) return;
    if (isDiskFull(error)) {
      this.#waitForRoom();
    } else {
      this.#turns.stop();
      this.#onFailure(this.#parts.store.explain(error));
    }
  }

  /** What the engine holds can be read and deleted meanwhile. */
  #waitForRoom(): void {
    this.#isDiskFull = true;
    this.#parts.linking.stop();
    setTimeout(() => {
      if (this.#closing.signal.aborted) return;
      this.#isDiskFull = !this.#parts.store.hasRoom();
      if (this.#isDiskFull) {
        this.#waitForRoom();
      } else {
        this.#silence.begin();
        this.#turns.wake();
      }
    }, ROOM_CHECK_MS).unref();
  }

  #refuseOnFullDisk(problem: string): void {
    if (this.#isDiskFull) throw new EngineError(`the records ${problem}: the disk is full`);
  }
}

function assemble(store: Store, { ruleBook: rules, otherRecords, isCalled = () => false, reading }: EngineOptions) {
  const graph = new EntityGraph(rules);
  const events = new EventLog(store);
  const verdicts = new PairTable<Verdict>(store, 'verdicts');
  const bonds = new PairTable<Bond>(store, 'bonds');
  const records = new RecordStore(store);
  const readAhead = new ReadAhead(rules, reading);
  const waiting = new WaitingRecords(store, graph);
  const edges = new Edges(store, graph, bonds, rules);
  const queue = new ReviewQueue(store, graph);
  const unjudged = new Unjudged(store, graph);
  const toldApart = new ToldApart({ graph, verdicts });
  const linker = new Linker({ graph, edges, verdicts, review: queue, waiting, unjudged, toldApart });
  const questions = new ReviewQuestions({ graph, queue, edges, verdicts });
  const chains = new Chains({ graph, edges, verdicts, waiting });
  const claims = new ReviewClaims(store, { graph, queue, waiting });
  const changes = new Changes(store, graph, events, [verdicts, bonds, waiting, claims, unjudged, toldApart]);
  const settlement = new Settlement({
    rules,
    graph,
    records,
    edges,
    verdicts,
    toldApart,
    questions,
    waiting,
    unjudged,
    changes,
  });
  return {
    store,
    rules,
    graph,
    events,
    waiting,
    edges,
    queue,
    claims,
    unjudged,
    readAhead,
    changes,
    settlement,
    linking: new BackgroundLinking({ changes, graph, isCalled, linker, records, readAhead, settlement, waiting }),
    submissions: new Submissions({ otherRecords, graph, chains, records, waiting }),
    removal: new Removal(store, { graph, edges, verdicts, chains, linker, records, queue, claims, waiting }),
    decisions: new ReviewDecisions(store, { graph, records, edges, verdicts, queue, claims }),
    reader: new EntityReader({ rules, graph, edges, records }),
  };
}
