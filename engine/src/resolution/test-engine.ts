import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { DatabaseSync } from 'node:sqlite';
import { onTestFinished, vi } from 'vitest';
import type { Engine, EngineOptions, EntityEvent, EntityPart, EntityView } from '../engine.ts';
import type { RuleBook } from '../matching/rule-book.ts';
import { shippedRules } from '../matching/test-records.ts';
import { prepareRecord } from '../prepared-record.ts';
import type { RecordContent } from '../record.ts';
import { openEngine } from './open-engine.ts';

/** The rules that we ship for people, with another strategy for weak joins if wanted. */
export async function personRules(joinStrategy: 'merge' | 'defer' = 'merge'): Promise<RuleBook> {
  return { ...(await shippedRules('person')), isDeferring: joinStrategy === 'defer' };
}

export const allParts: readonly EntityPart[] = ['recordIDs', 'records', 'edges', 'consistencyValues', 'hits'];

type WholeEntity = Omit<EntityView, 'records'> & { records: RecordContent[] };

function whole(entity: EntityView): WholeEntity {
  return { ...entity, records: entity.records.map(({ texts }) => JSON.parse(texts!.content)) };
}

type TestOptions = Omit<EngineOptions, 'dataDir' | 'onFailure'>;

/** An engine on a data folder of its own, for tests: it can be closed and opened again. */
export class TestEngine {
  readonly dataDir = mkdtempSync(join(tmpdir(), 'engine-'));
  readonly #options: TestOptions;
  engine!: Engine;
  events: EntityEvent[] = [];

  private constructor(options: TestOptions) {
    this.#options = options;
  }

  static async start(ruleBook: RuleBook, options: Partial<TestOptions> = {}): Promise<TestEngine> {
    const test = new TestEngine({ otherRecords: 0, ...options, ruleBook });
    await test.#open();
    return test;
  }

  /** What is given may change the file meanwhile, such as to what an earlier version has left. */
  async restart(change?: (file: DatabaseSync) => void): Promise<void> {
    await this.engine.close();
    if (change) {
      const file = new DatabaseSync(join(this.dataDir, 'engine.db'));
      change(file);
      file.close();
    }
    await this.#open();
  }

  async remove(): Promise<void> {
    await this.engine.close();
    rmSync(this.dataDir, { recursive: true });
  }

  submit(records: readonly RecordContent[]): ReturnType<Engine['submit']> {
    return this.engine.submit(this.#prepared(records));
  }

  async submitWithPreview(records: readonly RecordContent[], dryRun: boolean): Promise<WholeEntity[]> {
    return (await this.engine.submitWithPreview(this.#prepared(records), dryRun, allParts)).map(whole);
  }

  /** Sends each record by itself and waits until all are linked. */
  async send(...records: RecordContent[]): Promise<void> {
    await Promise.all(records.map((record) => this.submit([record])));
    await this.assembled();
  }

  async assembled(): Promise<void> {
    while (this.engine.assemblyStatus().state !== 'READY') await new Promise(setImmediate);
  }

  find(recordID: string): WholeEntity | null {
    const entity = this.engine.entityByRecord(recordID, allParts);
    return entity && whole(entity);
  }

  entityOf(recordID: string): WholeEntity {
    const entity = this.find(recordID);
    if (!entity) throw new Error(`${recordID} is in no entity`);
    return entity;
  }

  /** The record ids of the entities that the given records are in, each entity once. */
  groups(...recordIDs: string[]): string[][] {
    const entities = new Map(recordIDs.map((id) => this.entityOf(id)).map((entity) => [entity.id, entity]));
    return [...entities.values()].map(({ records }) => records.map(({ id }) => id));
  }

  /** The events since the last call, as `TYPE: records of the entities < records of the obsolete ones`. */
  takeEvents(): string[] {
    return this.events.splice(0).map(({ type, data }) => {
      const entities = data.entities.map(({ recordIDs, obsoleteRecordIDs }) =>
        [recordIDs.join(' '), ...obsoleteRecordIDs.map((id) => `-${id}`)].join(' '),
      );
      const obsolete = data.obsoleteEntities.map(({ obsoleteRecordIDs }) => obsoleteRecordIDs.join(' '));
      return `${type}: ${entities.join(', ')}${obsolete.length ? ` < ${obsolete.join(', ')}` : ''}`;
    });
  }

  #prepared(records: readonly RecordContent[]) {
    return records.map((record) => prepareRecord(this.#options.ruleBook, record).prepared);
  }

  async #open(): Promise<void> {
    this.events = [];
    this.engine = await openEngine({
      ...this.#options,
      dataDir: this.dataDir,
      onFailure: (error) => {
        throw error;
      },
    });
    this.engine.subscribe((event) => this.events.push(event), null);
    await this.engine.loaded;
  }
}

/**
 * No time passes for the engines of this test any more. What they link in one step, and what they take for an import,
 * then depends on the number of records alone, and not on the pace of the machine.
 */
export function stopClock(): void {
  const clock = vi.spyOn(performance, 'now').mockReturnValue(performance.now());
  onTestFinished(() => void clock.mockRestore());
}

/** A person of one name; what links two records is in the other fields. */
export function person(id: string, fields: Partial<RecordContent> = {}): RecordContent {
  return { id, source: 'test', firstName: 'Anna', lastName: 'Berger', address: {}, ...fields };
}
