/** The rule that links a duplicate whose group has no known rules. */
export const DUPLICATE_RULE = 'duplicate';

/** `group:recordId`; a key without a colon belongs to the default group, whose name is empty. */
export function parseDuplicateKey(key: string): { group: string; recordId: string } {
  const colon = key.indexOf(':');
  return colon < 0 ? { group: '', recordId: key } : { group: key.slice(0, colon), recordId: key.slice(colon + 1) };
}

export function fallbackRule(group: string): string {
  return group === '' ? DUPLICATE_RULE : `${group}:${DUPLICATE_RULE}`;
}

/**
 * The edges of the records that an engine folded into a representative. It gives them none of its own, so without
 * these they would stand unlinked in every diagram, filter and export.
 */
export function duplicateEdges(
  duplicates: { readonly [key: string]: unknown } | null | undefined,
  linkRules?: { readonly [group: string]: readonly string[] } | null,
): string[] {
  return Object.entries(duplicates ?? {}).flatMap(([key, duplicateIds]) => {
    const { group, recordId } = parseDuplicateKey(key);
    if (!Array.isArray(duplicateIds) || recordId === '') return [];
    const known = linkRules && Object.hasOwn(linkRules, group) ? linkRules[group]! : [];
    const rules = known.length > 0 ? known : [fallbackRule(group)];
    return duplicateIds
      .filter((id) => typeof id === 'string' && id !== '' && id !== recordId)
      .flatMap((id) => rules.map((rule) => `${recordId}:${id}:${rule}`));
  });
}
