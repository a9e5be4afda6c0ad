import { type FieldNode, type FragmentDefinitionNode, Kind, type SelectionSetNode } from 'graphql';
import type { EntityPart } from '../engine.ts';

export interface Fragments {
  readonly [name: string]: FragmentDefinitionNode;
}

/** A root field as a request asks for it. */
export interface Selected {
  readonly fieldNodes: readonly FieldNode[];
  readonly fragments: Fragments;
}

/** The fields directly in these selections, through all fragments. Without interfaces and unions, all of them apply. */
export function fieldsIn(selectionSets: readonly (SelectionSetNode | undefined)[], fragments: Fragments): FieldNode[] {
  const fields: FieldNode[] = [];
  const collect = (selectionSet: SelectionSetNode | undefined) => {
    for (const selection of selectionSet?.selections ?? []) {
      if (selection.kind === Kind.FIELD) fields.push(selection);
      else if (selection.kind === Kind.INLINE_FRAGMENT) collect(selection.selectionSet);
      else collect(fragments[selection.name.value]?.selectionSet);
    }
  };
  selectionSets.forEach(collect);
  return fields;
}

export function isSelected({ fieldNodes, fragments }: Selected, member: string): boolean {
  const selectionSets = fieldNodes.map(({ selectionSet }) => selectionSet);
  return fieldsIn(selectionSets, fragments).some(({ name }) => name.value === member);
}

/** What has to be read of the entities in an answer, which stand under the name `member`. */
export function partsOfEntities({ fieldNodes, fragments }: Selected, member: 'entity' | 'entities'): EntityPart[] {
  const within = (nodes: readonly FieldNode[]) =>
    fieldsIn(
      nodes.map(({ selectionSet }) => selectionSet),
      fragments,
    );
  const ofEntities = within(within(fieldNodes).filter(({ name }) => name.value === member));
  const ofRecords = within(ofEntities.filter(({ name }) => name.value === 'records'));
  const parts = new Set<EntityPart>();
  for (const { name } of ofEntities) {
    if (name.value === 'records') parts.add('recordIDs');
    else if (name.value === 'recordInsights') parts.add('records');
    else if (name.value === 'edges' || name.value === 'consistencyValues' || name.value === 'hits')
      parts.add(name.value);
  }
  if (ofRecords.some(({ name }) => name.value !== 'id' && name.value !== '__typename')) parts.add('records');
  return [...parts];
}
