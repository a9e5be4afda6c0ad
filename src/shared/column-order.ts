/**
 * The stored order of a table's columns, brought in line with the columns that exist now: a column it has never seen
 * lands behind its nearest natural predecessor. An empty order stands for a table that the user left as it was.
 */
export function mergeColumnOrder(stored: readonly string[] | undefined, available: readonly string[]): string[] {
  const known = new Set(available);
  const order = [...new Set(stored)].filter((key) => known.has(key));
  let insertAt = 0;
  for (const key of available) {
    const place = order.indexOf(key);
    if (place === -1) order.splice(insertAt++, 0, key);
    else insertAt = place + 1;
  }
  return order;
}

export function isDefaultColumnOrder(order: readonly string[], available: readonly string[]): boolean {
  return order.length === available.length && order.every((key, index) => key === available[index]);
}

/**
 * Carries a move over the visible columns into the full order, in which the hidden ones keep their places.
 * `toVisibleIndex` counts the visible columns as they are before the move.
 */
export function moveVisibleColumn(
  order: readonly string[],
  visibleKeys: readonly string[],
  key: string,
  toVisibleIndex: number,
): string[] {
  const from = visibleKeys.indexOf(key);
  const anchor = visibleKeys[toVisibleIndex];
  const rest = order.filter((other) => other !== key);
  const anchorPlace = anchor === undefined ? -1 : rest.indexOf(anchor);
  if (from === -1 || anchorPlace === -1) return [...order];
  return rest.toSpliced(toVisibleIndex > from ? anchorPlace + 1 : anchorPlace, 0, key);
}

/** The columns that `keys` names, in its order. Of two columns with one key, the later one is taken. */
export function orderedColumns<C>(columns: readonly C[], keys: readonly string[], keyOf: (column: C) => string): C[] {
  const byKey = new Map(columns.map((column) => [keyOf(column), column]));
  return keys.flatMap((key) => (byKey.has(key) ? [byKey.get(key) as C] : []));
}
