// How well the running executable tells parties apart, on records whose parties are known.
import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { RecordContent, UseCase } from '../src/record.ts';
import { callerOperations } from '../test/caller-operations.ts';
import { RunningEngine } from '../test/running-engine.ts';
import { createRandom } from './random.ts';
import { request, SpeedClient } from './speed-client.ts';
import { shareFact, type World } from './world.ts';

export interface Quality {
  /** Joined pairs of records that are of one party. */
  precision: number;
  /** Joined pairs among those of one party that hold a fact in common. */
  recall: number;
  f1: number;
  /** Parties easily taken for each other that share an entity; not a number where the world has none. */
  twinsJoined: number;
  casesRaised: number;
  /** Records that are with others when all come in another order. */
  placedByOrder: number;
  /** Searches by name and city that bring the right entity first; not a number where no record has a city. */
  searchesRight: number;
}

export async function measureQuality(useCase: UseCase, world: World): Promise<Quality> {
  const { quality, entities } = await withEngine(useCase, world.records, async ({ engine, client, ask, entities }) => {
    const { reviewCases } = await engine.query('{ reviewCases { openCount } }');

    const complete = world.records.filter(({ address }) => address?.city && address.street).slice(0, 1000);
    let searchesRight = 0;
    const searches = complete.map((record) =>
      ask('McpSearch', { input: { parameters: byNameAndCity(record), pageSize: 1 } }),
    );
    await client.send(searches, (answer, index) => {
      if (answer.includes(`"id":"${complete[index]!.id}"`)) searchesRight++;
    });
    return {
      entities,
      quality: {
        ...compare(world, entities),
        casesRaised: reviewCases.openCount,
        searchesRight: searchesRight / complete.length,
      },
    };
  });
  const shuffled = createRandom(2).shuffle([...world.records.keys()]);
  const others = await withEngine(
    useCase,
    shuffled.map((at) => world.records[at]!),
    async ({ entities }) => {
      const inOrder: string[] = [];
      for (const [place, at] of shuffled.entries()) inOrder[at] = entities[place]!;
      return inOrder;
    },
  );
  return { ...quality, placedByOrder: placedOtherwise(entities, others) / world.records.length };
}

interface Filled {
  engine: RunningEngine;
  client: SpeedClient;
  ask: (operation: string, variables: object) => Buffer;
  /** Of each record. */
  entities: string[];
}

/** Runs an engine of its own that holds these records. */
async function withEngine<T>(
  useCase: UseCase,
  records: readonly RecordContent[],
  use: (filled: Filled) => Promise<T>,
): Promise<T> {
  const dataDir = await mkdtemp(join(tmpdir(), 'vandrel-quality-'));
  const engine = await RunningEngine.start({ useCase, dataDir });
  const client = new SpeedClient(engine.port);
  const operations = callerOperations(useCase);
  const ask = (operation: string, variables: object) => request(engine.port, operations[operation]!, variables);
  try {
    // One by one, since records that come together stay together.
    await client.send(
      records.map((record) => ask('AmbletExternalSubmit', { input: { records: [withAddress(record)] } })),
    );
    await engine.assembled();
    const entities = await entitiesOf(
      records,
      (requests, onAnswer) => client.send(requests, onAnswer),
      (id) => ask('ReconcileEntityByRecord', { id }),
    );
    return await use({ engine, client, ask, entities });
  } finally {
    await engine.stop();
    await rm(dataDir, { recursive: true, force: true });
  }
}

/** How many records have other companions. */
function placedOtherwise(entities: readonly string[], others: readonly string[]): number {
  const companions = (of: readonly string[]) => {
    const groups = Map.groupBy(of.keys(), (at) => of[at]!);
    return of.map((entity) => groups.get(entity)!.join());
  };
  const [before, after] = [companions(entities), companions(others)];
  return before.filter((group, at) => group !== after[at]).length;
}

const withAddress = (record: RecordContent) => ({ address: {}, ...record });

const byNameAndCity = ({ source, firstName, lastName, companyName, address }: RecordContent) => ({
  source,
  ...(companyName === undefined ? { firstName, lastName } : { companyName }),
  address: { city: address!.city },
});

async function entitiesOf(
  records: readonly RecordContent[],
  send: (requests: Buffer[], onAnswer: (answer: string) => void) => Promise<unknown>,
  ask: (id: string) => Buffer,
): Promise<string[]> {
  const entityOf = new Map<string, string>();
  // In waves: each answer names the entity of all its records, which then needn't be asked for.
  for (let left = records.map(({ id }) => id); left.length > 0; left = left.filter((id) => !entityOf.has(id))) {
    await send(left.slice(0, 5000).map(ask), (answer) => {
      const { entity } = JSON.parse(answer.slice(answer.indexOf('{'))).data.entityByRecord;
      for (const record of entity.records) entityOf.set(record.id, entity.id);
    });
  }
  return records.map(({ id }) => entityOf.get(id)!);
}

function compare({ parties, facts, twins }: World, entities: readonly string[]) {
  const joined = pairsBy(entities);
  const rightly = pairsBy(entities.map((entity, at) => `${entity} ${parties[at]}`));
  let sharing = 0;
  let found = 0;
  for (const records of Map.groupBy(parties.keys(), (at) => parties[at]).values()) {
    records.forEach((record, at) => {
      for (const other of records.slice(at + 1)) {
        if (!shareFact(facts[record]!, facts[other]!)) continue;
        sharing++;
        if (entities[record] === entities[other]) found++;
      }
    });
  }
  const precision = rightly / joined;
  const recall = found / sharing;
  const entitiesOfParty = Map.groupBy(entities, (_entity, at) => parties[at]!);
  const areJoined = ([a, b]: [number, number]) =>
    entitiesOfParty.get(a)!.some((entity) => entitiesOfParty.get(b)!.includes(entity));
  return {
    precision,
    recall,
    f1: (2 * precision * recall) / (precision + recall),
    twinsJoined: twins.filter(areJoined).length / twins.length,
  };
}

/** Pairs of records that share their key. */
function pairsBy(keys: readonly string[]): number {
  const counts = new Map<string, number>();
  let pairs = 0;
  for (const key of keys) {
    const count = counts.get(key) ?? 0;
    pairs += count;
    counts.set(key, count + 1);
  }
  return pairs;
}
