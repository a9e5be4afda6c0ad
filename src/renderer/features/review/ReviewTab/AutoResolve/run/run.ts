/*
 * Works through the open cases and decides those that match the filters, without a person. Each
 * one gets its verdicts from the strategy alone or from an assessment, then goes to decideCase,
 * and its result is recorded and published before the next begins. `#end` steers the loop: it
 * stays "complete" until a cancellation, a stop reason or an error replaces it. The scan reads
 * entities ahead of the decisions, so `#decided` remembers which records have been touched since.
 */
import { track } from '../../../../../lib/track.ts';
import type { ReviewEntity } from '../../../../../review/case-entities.ts';
import { caseLinks } from '../../../../../review/case-facts.ts';
import type { ReviewActor, ReviewCase, ReviewEngine } from '../../../../../review/engine.ts';
import { bareRecordId } from '../../../../../review/impact.ts';
import type { AssessmentThresholds } from '../assessment/decide-parts.ts';
import { type Assess, assessCase, type Unjudged } from './assess-case.ts';
import { decideCase } from './decide-case.ts';
import type {
  Assessment,
  AutoResolveCounts,
  AutoResolveReport,
  AutoResolveResult,
  AutoResolveStrategy,
  CaseOutcome,
  DecisionReasonInput,
  StopReason,
} from './report.ts';
import { type AutoResolveFilters, matchesFilters, scanOpenCases } from './scan.ts';

/**
 * Skipped cases neither add to the row nor break it: error, changed, error, error stops the run,
 * while error, left, error, error does not.
 */
const MAX_CONSECUTIVE_ERRORS = 3;

export interface AutoResolveOptions extends AssessmentThresholds {
  engine: ReviewEngine;
  strategy: AutoResolveStrategy;
  filters: AutoResolveFilters;
  /** Those that are skipped or fail count too. Infinity for no limit. */
  maxCases: number;
  /** Each claim and decision is made in this name. */
  initiator: ReviewActor;
  /** For the strategy "assess". */
  assess?: Assess;
  /** The note of a decision. */
  reasonFor: (input: DecisionReasonInput) => string;
  signal: AbortSignal;
  onProgress?: (report: AutoResolveReport) => void;
  pageSize?: number;
}

/**
 * Decides the open cases that match the filters, one at a time and the oldest first. It waits for nobody: what it can't
 * decide safely stays in the queue. Never rejects.
 */
export function runAutoResolve(options: AutoResolveOptions): Promise<AutoResolveReport> {
  return new AutoResolveRun(options).run();
}

interface Handled extends Assessment {
  outcome: CaseOutcome;
  detail?: string;
  stopReason?: StopReason;
}

/**
 * After one of these the case has been resolved, so what was read of its entity before can't be
 * relied on.
 */
const DECISIONS: readonly CaseOutcome[] = ['kept', 'rejected', 'mixed'];

/**
 * `satisfies` makes the compiler demand an entry here for each new CaseOutcome.
 */
const COUNTED_AS = {
  kept: 'kept',
  rejected: 'rejected',
  mixed: 'mixed',
  left: 'left',
  stale: 'skipped',
  changed: 'skipped',
  error: 'errors',
} as const satisfies Record<CaseOutcome, keyof AutoResolveCounts>;

class AutoResolveRun {
  readonly #options: AutoResolveOptions;
  readonly #results: AutoResolveResult[] = [];
  readonly #counts = { scanned: 0, handled: 0, kept: 0, rejected: 0, mixed: 0, left: 0, skipped: 0, errors: 0 };
  #end: Pick<AutoResolveReport, 'outcome' | 'stopReason'> = { outcome: 'complete' };
  #errorsInARow = 0;
  /** The records that this run has decided on: what was read of their entities before is out of date. */
  readonly #decided = new Set<string>();
  #ruleDescriptions: ReadonlyMap<string, string> = new Map();

  constructor(options: AutoResolveOptions) {
    this.#options = options;
  }

  /**
   * Results and counts are copied, so a report that was handed out doesn't change while the run
   * goes on, and each one is a new object.
   */
  get #report(): AutoResolveReport {
    return { results: [...this.#results], counts: { ...this.#counts }, ...this.#end };
  }

  #publish(): void {
    this.#options.onProgress?.(this.#report);
  }

  async run(): Promise<AutoResolveReport> {
    const { engine, strategy, filters, maxCases, signal, pageSize } = this.#options;
    try {
      // Read once for the whole run. A failure here lands in the `catch` below and stops the run
      // before its first case.
      if (strategy === 'assess') this.#ruleDescriptions = await engine.ruleDescriptions();
      this.#publish();
      // Ids are reduced to their bare form on both sides, or the same record could be missed. The
      // scan calls this just before it gives a case, so decisions made earlier on the same page
      // are seen.
      const isOutdated = ({ records }: ReviewEntity) => records.some(({ id }) => this.#decided.has(bareRecordId(id)));
      for await (const { reviewCase, entity, facts } of scanOpenCases({ engine, pageSize, signal, isOutdated })) {
        this.#counts.scanned++;
        if (entity && matchesFilters(facts, filters)) {
          const handled = await this.#handle(reviewCase, entity);
          if (handled) {
            const label = facts.label || entity.id;
            this.#record({ caseId: reviewCase.id, entityId: entity.id, label, facts, ...handled });
          } else this.#end = { outcome: 'canceled' };
        }
        this.#publish();
        // The limit is checked after the case, and cases that don't match leave `handled` as it
        // is. With a limit of 2, the loop ends right after the second handled case. Leaving it
        // also closes the generator, so no further page is read.
        if (this.#end.outcome !== 'complete' || this.#counts.handled >= maxCases) break;
      }
    } catch (error) {
      console.error('[review] the automatic resolution could not read the queue:', error);
      // Whatever is thrown in the loop ends up here, also from an assessment or from `reasonFor`.
      // Results recorded so far stay in the report.
      this.#end = { outcome: 'stopped', stopReason: 'errors' };
    }
    // The scan ends without an error on an abort, so the loop alone would look complete. A stop
    // reason that was found earlier is kept.
    if (signal.aborted && this.#end.outcome === 'complete') this.#end = { outcome: 'canceled' };
    const { scanned: _, ...counts } = this.#counts;
    track('Review Auto Resolution Run', { strategy, ...counts, outcome: this.#end.outcome });
    this.#publish();
    return this.#report;
  }

  /** Null when the run was canceled. */
  async #handle(reviewCase: ReviewCase, entity: ReviewEntity): Promise<Handled | null> {
    const { engine, strategy, keepAt, rejectAt, initiator: actor, reasonFor, signal } = this.#options;
    const assessment = await this.#assess(reviewCase, entity);
    // Null and unjudged cases go back as they are, before any claim is made.
    if (!assessment || 'outcome' in assessment) return assessment;

    // The engine takes a plain yes or no. A null would turn into a rejection, so only assessments
    // with a decision for every link may get this far.
    const verdicts = assessment.links.map(({ a, b, keep }) => ({ a, b, keep: keep === true }));
    const reason = reasonFor({ strategy, ...(strategy === 'assess' && { keepAt, rejectAt }), ...assessment });
    const decided = await decideCase({ engine, reviewCase, entity, verdicts, actor, reason, signal });
    if (decided && DECISIONS.includes(decided.outcome)) {
      for (const { id } of entity.records) this.#decided.add(bareRecordId(id));
    }
    // The outcome of the decision is laid over the assessment, so links and scores are reported
    // even if the case turned out to be changed.
    return decided && { ...assessment, ...decided };
  }

  async #assess(reviewCase: ReviewCase, entity: ReviewEntity): Promise<Assessment | Unjudged | null> {
    const { engine, strategy, keepAt, rejectAt, assess, signal } = this.#options;
    if (strategy !== 'assess') {
      const keep = strategy === 'keep-all';
      return { links: caseLinks(reviewCase).map(({ a, b }) => ({ a, b, keep, basis: 'strategy' })) };
    }
    if (!assess) throw new Error('Nobody is there to assess cases');
    const descriptions = this.#ruleDescriptions;
    return assessCase({ engine, reviewCase, entity, descriptions, thresholds: { keepAt, rejectAt }, assess, signal });
  }

  /**
   * The stop reason concerns the run and not the case, so it is taken off before the result is
   * stored.
   */
  #record({ stopReason, ...result }: AutoResolveResult & Pick<Handled, 'stopReason'>): void {
    const counted = COUNTED_AS[result.outcome];
    this.#results.push(result);
    this.#counts.handled++;
    this.#counts[counted]++;
    if (counted === 'errors') this.#errorsInARow++;
    else if (counted !== 'skipped') this.#errorsInARow = 0; // a skipped case says nothing of whether things work
    // A reason that the case brought along comes before the count of errors, so a refused
    // authorization stops the run at its first occurrence.
    const reason = stopReason ?? (this.#errorsInARow >= MAX_CONSECUTIVE_ERRORS ? 'errors' : undefined);
    if (reason) this.#end = { outcome: 'stopped', stopReason: reason };
  }
}
