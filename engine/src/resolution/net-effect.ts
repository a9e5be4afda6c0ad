import { randomUUID } from 'node:crypto';
import type { EntityEvent, EntityInfo } from '../engine.ts';
import { getOrMake } from '../get-or-make.ts';
import { type Entity, firstArrival, type GraphChange, inOrder, type Member } from './entity-graph.ts';

type EventContent = Pick<EntityEvent, 'type' | 'data'>;

/** An entity that a change has ended: the records that it had, and the entities that hold them now. */
interface Ended {
  entity: Entity;
  former: Member[];
  heirs: Map<Entity, number>;
}

/**
 * Gives the new entities of a change their ids, and the events that tell what is different after it. What came and went
 * in between is never named: an entity whose records fell apart and found together again is the same one as before.
 */
export function netEffect(change: GraphChange): EventContent[] {
  const ended = endedEntities(change);
  const made = new Set(change.made.filter((entity) => entity.members.length));
  const successors = takeIdentities(ended, made);
  for (const entity of made) entity.id = randomUUID();

  const events: EventContent[] = [];
  /** Where they are now: an event that takes them from another entity must not follow, or readers would lose them. */
  const placed = new Set<Member>();
  const info = (entity: Entity, lost: readonly Member[] = []): EntityInfo => {
    const obsoleteRecordIDs = idsOf(lost.filter((member) => !placed.has(member)));
    return { id: entity.id, recordIDs: idsOf(entity.members), obsoleteRecordIDs };
  };
  const tell = (event: EventContent, entities: Iterable<Entity>) => {
    events.push(event);
    for (const { members } of entities) for (const member of members) placed.add(member);
  };
  const named = new Set<Entity>();
  const mergedInto = new Map<Entity, EntityInfo[]>();
  for (const { entity, former, heirs } of ended) {
    const obsolete = { id: entity.id, recordIDs: [], obsoleteRecordIDs: idsOf(former) };
    const parts = oldestFirst([...heirs.keys()].filter((heir) => made.has(heir)));
    const [heir] = heirs.keys();
    if (heir && heirs.size === 1) {
      getOrMake(mergedInto, heir, () => []).push(obsolete);
    } else if (parts.length) {
      for (const part of parts) named.add(part);
      tell({ type: 'SPLIT', data: { entities: parts.map((part) => info(part)), obsoleteEntities: [obsolete] } }, parts);
    } else {
      events.push({ type: 'DELETE', data: { entities: [], obsoleteEntities: [obsolete] } });
    }
  }

  const updated = updatedEntities(change, made, successors);
  for (const [survivor, obsoleteEntities] of mergedInto) {
    named.add(survivor);
    const entities = [info(survivor, updated.get(survivor))];
    tell({ type: 'MERGE', data: { entities, obsoleteEntities } }, [survivor]);
  }
  const created = oldestFirst([...made].filter((entity) => !named.has(entity)));
  if (created.length) {
    const entities = created.map((entity) => info(entity));
    tell({ type: 'CREATE', data: { entities, obsoleteEntities: [] } }, created);
  }
  const others = [...updated].filter(([entity]) => !named.has(entity));
  if (others.length) {
    const entities = others.map(([entity, gone]) => info(entity, gone));
    events.push({ type: 'UPDATE', data: { entities, obsoleteEntities: [] } });
  }
  return events;
}

function endedEntities({ moved }: GraphChange): Ended[] {
  const ended = new Map<Entity, Ended>();
  for (const [member, entity] of moved) {
    if (!entity || entity.members.length) continue;
    const end = getOrMake(ended, entity, () => ({ entity, former: [], heirs: new Map() }));
    end.former.push(member);
    if (member.entity) end.heirs.set(member.entity, (end.heirs.get(member.entity) ?? 0) + 1);
  }
  return [...ended.values()];
}

/**
 * A new entity that alone, of all new ones, holds what is left of an ended one goes on as that one, or that holds more
 * than half of its records; of several ended ones, as the one that gave it most. Takes both out of their lists and gives
 * the new one for the old.
 */
function takeIdentities(ended: Ended[], made: Set<Entity>): Map<Entity, Entity> {
  const claims = new Map<Entity, Ended>();
  for (const end of ended) {
    const parts = [...end.heirs].filter(([heir]) => made.has(heir));
    const part = parts.length === 1 ? parts[0] : parts.find(([, count]) => count > end.former.length / 2);
    if (!part) continue;
    const rival = claims.get(part[0]);
    if (!rival || rival.heirs.get(part[0])! < part[1]) claims.set(part[0], end);
  }
  for (const [entity, end] of claims) {
    entity.id = end.entity.id;
    made.delete(entity);
    ended.splice(ended.indexOf(end), 1);
  }
  return new Map([...claims].map(([entity, end]) => [end.entity, entity]));
}

/** The entities from before that gained, lost or still hold changed records, each with those that it lost. */
function updatedEntities(
  { moved, revised }: GraphChange,
  made: Set<Entity>,
  successors: Map<Entity, Entity>,
): Map<Entity, Member[]> {
  const updated = new Map<Entity, Member[]>();
  const lostOf = (entity: Entity) => getOrMake(updated, entity, () => []);
  for (const [member, entity] of moved) {
    const before = entity && (successors.get(entity) ?? entity);
    if (member.entity === before) continue;
    if (before?.members.length) lostOf(before).push(member);
    if (member.entity && !made.has(member.entity)) lostOf(member.entity);
  }
  for (const { entity } of revised) if (entity && !made.has(entity)) lostOf(entity);
  return updated;
}

function oldestFirst(entities: readonly Entity[]): Entity[] {
  return entities.toSorted((a, b) => firstArrival(a) - firstArrival(b));
}

function idsOf(members: readonly Member[]): string[] {
  return inOrder(members).map((member) => member.id);
}
