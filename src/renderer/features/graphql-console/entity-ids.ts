/** The ids of the entities in an answer's data: objects that stand under "entity", or in a list under "entities". */
export function collectEntityIds(data: unknown): ReadonlySet<string> {
  const ids = new Set<string>();
  const visit = (value: unknown, name: string, isListed: boolean) => {
    if (typeof value !== 'object' || value === null) return;
    if (Array.isArray(value)) {
      for (const item of value) visit(item, name, true);
      return;
    }
    const isEntity = name === 'entity' || (name === 'entities' && isListed);
    if (isEntity && 'id' in value && typeof value.id === 'string') ids.add(value.id);
    for (const [member, inner] of Object.entries(value)) visit(inner, member, false);
  };
  visit(data, '', false);
  return ids;
}
