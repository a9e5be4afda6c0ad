import { engineErrorMessage } from '../../../lib/ipc-error-message.ts';
import type { ReviewEntity } from '../../../review/case-entities.ts';
import { type ClaimResult, claimReviewCase, ReviewCaseBusyError, resolveReviewCase } from '../../../review/claims.ts';
import type { ReviewCaseRequest } from '../../../review/decisions/controller.ts';
import type { LinkVerdict, ReviewActor, ReviewCase, ReviewEngine } from '../../../review/engine.ts';
import { findReviewCase, listReviewCases, onReviewChanged } from '../../../review/queue.ts';
import { type RefusedJoin, refusedJoin } from '../../../review/refusals.ts';
import { giveBackClaim, releaseReviewCase } from '../../../review/releases.ts';
import { type Outcome, resolveOutcome } from './resolve-outcome.ts';
import { orderedQueue } from './review-queue.ts';

/** What the reviewer is told: one of the program's texts, why a decision was refused, or the words of a failure. */
export type DeskNotice =
  | { key: Outcome | 'busy' | 'stale' | 'nextBusy' | 'caseGone' | 'caseWaiting'; entityName?: string }
  | { refused: RefusedJoin }
  | { message: string };

export interface Decision {
  verdicts: readonly LinkVerdict[];
  note: string;
  /** What the case was drawn from, and how it was called. */
  entity: ReviewEntity;
  entityName: string;
}

export interface DeskState {
  /** The open cases listed so far, the oldest first. */
  cases: readonly ReviewCase[];
  /** Those that someone has claimed. */
  heldCases: readonly ReviewCase[];
  /** Of the whole queue. */
  openCount: number;
  cursor: string | null;
  loading: boolean;
  loadedAt: number | null;
  error: string | null;
  /** The case that is claimed here and shown for decision. */
  claimed: ReviewCase | null;
  /** One action at a time: a claim, a release or a decision is under way, or an automatic run of many. */
  busy: boolean;
  /** The reviewer sets an automatic run up, waits for it or looks at its results. */
  automatic: boolean;
  /** A case was asked for while an automatic run was under way. */
  isCaseWaiting: boolean;
  notice: DeskNotice | null;
  /** Higher after each decision: entities read before may have changed. */
  generation: number;
  /** The request that the claimed case was opened by. */
  preset: ReviewCaseRequest | null;
}

const START: DeskState = {
  cases: [],
  heldCases: [],
  openCount: 0,
  cursor: null,
  loading: true,
  loadedAt: null,
  error: null,
  claimed: null,
  busy: false,
  automatic: false,
  isCaseWaiting: false,
  notice: null,
  generation: 0,
  preset: null,
};

const HANDOVER_ATTEMPTS = 3;

type ClaimOutcome = 'claimed' | 'busy' | 'stale' | 'failed';

/**
 * The queue and the case that is decided here. A claim locks entities against imports, so whatever happens, a case that
 * is no longer shown is given back.
 */
export class ReviewDesk {
  readonly #listeners = new Set<() => void>();
  #state = START;
  #engine: ReviewEngine | null = null;
  #actor: ReviewActor | null = null;
  #request: ReviewCaseRequest | null = null;
  /** Of the claimed case. */
  #claimResult: ClaimResult | undefined;
  #isAway = true;
  /** Aborted when the reviewer leaves. */
  #stay = new AbortController();
  #reads = 0;

  get state(): DeskState {
    return this.#state;
  }

  readonly subscribe = (listener: () => void): (() => void) => {
    this.#listeners.add(listener);
    return () => void this.#listeners.delete(listener);
  };

  #set(change: Partial<DeskState>): void {
    this.#state = { ...this.#state, ...change };
    for (const listener of [...this.#listeners]) listener();
  }

  /** The tab is shown. Gives the way to leave, on which a claimed case is given back. */
  enter(): () => void {
    this.#isAway = false;
    this.#stay = new AbortController();
    const unsubscribe = onReviewChanged(() => {
      const { claimed, busy, automatic } = this.#state;
      if (!claimed && !busy && !automatic) void this.load();
    });
    return () => {
      unsubscribe();
      this.#isAway = true;
      this.#stay.abort();
      if (!this.#state.busy) this.#leaveClaimed(); // else the action does so at its end
    };
  }

  /** The last engine stays known when there is none for a while: it may still take a case back. */
  connect(engine: ReviewEngine | null, actor: ReviewActor | null): void {
    this.#actor = actor;
    if (engine && engine !== this.#engine) {
      this.#engine = engine;
      void this.load();
    }
    this.#takeRequest();
  }

  /**
   * Reads the queue from its start, or the page after the last one. Gives the ids that are listed then. `atLeast` reads on
   * from the start until so many cases are listed.
   */
  async load({ more = false, atLeast = 0 } = {}): Promise<ReadonlySet<string> | null> {
    const engine = this.#engine;
    if (!engine) return null;
    const read = ++this.#reads;
    this.#set({ loading: true, error: null });
    try {
      const { cursor } = this.#state;
      let page = await listReviewCases(engine, more && cursor ? { cursor } : {});
      const cases = more ? [...this.#state.cases, ...page.cases] : [...page.cases];
      while (cases.length < atLeast && page.nextCursor) {
        page = await listReviewCases(engine, { cursor: page.nextCursor });
        cases.push(...page.cases);
      }
      const held = more ? null : (await listReviewCases(engine, { status: 'CLAIMED' })).cases;
      if (read !== this.#reads) return null; // a later read knows more
      this.#set({
        cases,
        heldCases: held ?? this.#state.heldCases,
        openCount: page.openCount,
        cursor: page.nextCursor ?? null,
        loadedAt: Date.now(),
        loading: false,
      });
      return new Set([...(held ?? []), ...(more ? page.cases : cases)].map(({ id }) => id));
    } catch (error) {
      if (read === this.#reads) this.#set({ error: engineErrorMessage(error), loading: false });
      return null;
    }
  }

  /** The same with all that is known of the listed cases. */
  refresh(): void {
    this.#set({ generation: this.#state.generation + 1 });
    void this.load();
  }

  /** Records have come or gone, and cases with them. Whoever has read on in the queue keeps the place. */
  follow(): void {
    this.#set({ generation: this.#state.generation + 1 });
    void this.load({ atLeast: this.#state.cases.length });
  }

  open(reviewCase: ReviewCase): Promise<void> {
    return this.#act(async () => {
      // What made it stale may have raised others in its place; else someone holds it by now.
      if ((await this.#claim(reviewCase.id)) !== 'claimed') await this.load();
    });
  }

  /** Gives the claimed case back, and goes to another one or to the queue. */
  switchTo(target: ReviewCase | null): Promise<void> {
    if (!this.#state.claimed) return Promise.resolve();
    return this.#act(async () => {
      await this.#releaseClaimed(this.#state.claimed!);
      this.#set({ claimed: null, preset: null });
      // The queue isn't read again on the way to a neighbour: its order stays as it is.
      if (!target || (await this.#claim(target.id)) !== 'claimed') await this.load();
    });
  }

  /** Frees cases that were left claimed. */
  abandon(caseIds: readonly string[]): Promise<void> {
    return this.#act(async () => {
      for (const id of caseIds) await this.#release(id).catch((error) => this.#set({ notice: failure(error) }));
      await this.load();
    });
  }

  /** Decides the claimed case and goes on to the next one that can be opened. */
  resolve({ verdicts, note, entity, entityName }: Decision): Promise<void> {
    const { claimed, heldCases, cases } = this.#state;
    if (!claimed || !this.#actor) return Promise.resolve();
    const actor = this.#actor;
    const order = orderedQueue(heldCases, cases);
    const at = order.findIndex(({ id }) => id === claimed.id);
    const followers = at < 0 ? [] : order.slice(at + 1);
    return this.#act(async (engine) => {
      const left = { claimed: null, preset: null, generation: this.#state.generation + 1 };
      const lock = this.#claimResult?.lock;
      const decision = { engine, caseId: claimed.id, verdicts, actor, reason: note, ...(lock && { lock }) };
      const answer = await resolveReviewCase(decision).catch(async (error) => {
        if (await findReviewCase(engine, claimed.id)) throw error;
        return null; // it is decided: only the answer was lost, or someone else was faster
      });
      if (!answer) {
        await this.#releaseClaimed(claimed);
        this.#set({ ...left, notice: { key: 'caseGone' } });
        await this.load();
        return;
      }
      this.#set({
        ...left,
        notice: { key: resolveOutcome(claimed, verdicts, answer.triggered, entity), entityName },
      });
      const listed = await this.load();
      await this.#handOver(followers.filter(({ id }) => !listed || listed.has(id)));
    });
  }

  async #handOver(followers: readonly ReviewCase[]): Promise<void> {
    let wasBusy = false;
    for (const { id } of followers.slice(0, HANDOVER_ATTEMPTS)) {
      const outcome = await this.#claim(id, { quiet: true });
      if (outcome === 'claimed' || outcome === 'failed') return;
      wasBusy ||= outcome === 'busy';
    }
    if (wasBusy) this.#set({ notice: { key: 'nextBusy' } });
  }

  /** Until it ends, the queue isn't read. */
  startAutomatic(): void {
    if (!this.#state.claimed && !this.#state.busy) this.#set({ automatic: true, notice: null });
  }

  /** A run has begun or ended. What was asked for meanwhile doesn't take its results from the screen. */
  readonly runAutomatic = (isRunning: boolean): void => this.#set({ busy: isRunning });

  endAutomatic(): void {
    this.#set({ automatic: false, busy: false, isCaseWaiting: false });
    this.refresh();
    this.#takeRequest();
  }

  /** Opens the case that a menu or an agent asks for, as soon as nothing else is under way. */
  request(request: ReviewCaseRequest): void {
    this.#request = request;
    const { automatic, busy } = this.#state;
    if (automatic && busy) this.#set({ isCaseWaiting: true });
    else if (automatic) this.endAutomatic();
    else this.#takeRequest();
  }

  #takeRequest(): void {
    const request = this.#request;
    const { claimed, busy, automatic } = this.#state;
    if (!request || !this.#engine || !this.#actor || busy || automatic || this.#isAway) return;
    this.#request = null;
    if (claimed?.id === request.caseId) {
      this.#set({ preset: request });
      return;
    }
    void this.#act(async (engine) => {
      if (claimed) {
        await this.#releaseClaimed(claimed);
        this.#set({ claimed: null, preset: null });
      }
      const found = await findReviewCase(engine, request.caseId);
      if (!found) {
        this.#set({ notice: { key: 'caseGone' } });
        await this.load();
        return;
      }
      // An assistant may have prepared it: whoever applies the decision has to make it.
      if (found.claimedBy) await this.#release(found.id);
      if ((await this.#claim(found.id)) === 'claimed') this.#set({ preset: request });
      else await this.load();
    });
  }

  /** Runs alone. What fails becomes the notice. */
  async #act(action: (engine: ReviewEngine) => Promise<void>): Promise<void> {
    const engine = this.#engine;
    if (!engine || this.#state.busy || this.#isAway) return;
    this.#set({ busy: true, notice: null });
    try {
      await action(engine);
    } catch (error) {
      this.#set({ notice: failure(error) });
    }
    this.#set({ busy: false });
    if (this.#isAway) this.#leaveClaimed();
    else this.#takeRequest();
  }

  /** A quiet claim says only what isn't a matter of other reviewers. */
  async #claim(caseId: string, { quiet = false } = {}): Promise<ClaimOutcome> {
    const [engine, actor] = [this.#engine, this.#actor];
    if (!engine || !actor || this.#isAway) return 'failed';
    const say = (key: 'busy' | 'stale') => !quiet && this.#set({ notice: { key } });
    const dropStale = () => {
      say('stale');
      const { cases, openCount } = this.#state;
      this.#set({ cases: cases.filter(({ id }) => id !== caseId), openCount: Math.max(openCount - 1, 0) });
      return 'stale' as const;
    };
    try {
      this.#claimResult = await claimReviewCase({ engine, caseId, actor, signal: this.#stay.signal });
      if (this.#claimResult.stale) return dropStale();
    } catch (error) {
      if (error instanceof ReviewCaseBusyError) say('busy');
      else this.#set({ notice: failure(error) });
      return error instanceof ReviewCaseBusyError ? 'busy' : 'failed';
    }
    try {
      // Since it was listed, imports and other decisions may have changed its links: only now do they stay.
      const claimed = this.#isAway ? null : await findReviewCase(engine, caseId, ['CLAIMED']);
      if (claimed && !this.#isAway) {
        this.#set({ claimed });
        return 'claimed';
      }
    } catch (error) {
      this.#set({ notice: failure(error) });
    }
    await this.#giveBack({ id: caseId });
    return 'failed';
  }

  /** Proves that it was claimed from here: whoever has freed and claimed it since then keeps it. */
  async #releaseClaimed({ id }: Pick<ReviewCase, 'id'>): Promise<void> {
    if (this.#engine) await releaseReviewCase({ ...this.#claimResult, engine: this.#engine, caseId: id });
  }

  /** Whoever holds it. */
  async #release(caseId: string): Promise<void> {
    if (this.#engine) await releaseReviewCase({ engine: this.#engine, caseId });
  }

  /** The same for a case that isn't shown: nobody would try again what fails. */
  async #giveBack({ id }: Pick<ReviewCase, 'id'>): Promise<void> {
    if (!this.#engine) return;
    const claim = { ...this.#claimResult, engine: this.#engine, caseId: id };
    await giveBackClaim(claim, 'Failed to release an abandoned review:');
  }

  #leaveClaimed(): void {
    const { claimed } = this.#state;
    if (!claimed) return;
    this.#set({ claimed: null, preset: null });
    void this.#giveBack(claimed);
  }
}

function failure(error: unknown): DeskNotice {
  const refused = refusedJoin(error);
  return refused ? { refused } : { message: engineErrorMessage(error) };
}
