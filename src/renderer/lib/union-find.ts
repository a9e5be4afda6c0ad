/** Items that are joined, directly or over others, make up one group. Items are named by their positions. */
export class UnionFind {
  readonly #parents: number[];

  constructor(size: number) {
    this.#parents = Array.from({ length: size }, (_, at) => at);
  }

  join(a: number, b: number): void {
    this.#parents[this.#rootOf(a)] = this.#rootOf(b);
  }

  areJoined(a: number, b: number): boolean {
    return this.#rootOf(a) === this.#rootOf(b);
  }

  /**
   * The ids at the positions, group by group, without empty ones. The largest group comes first, and of equally large
   * ones the one whose first id does: the same at every reading, so that names given by position stay.
   */
  groups(ids: readonly string[]): string[][] {
    const groups = new Map<number, string[]>();
    for (const [at, id] of ids.entries()) {
      if (id === '') continue;
      const root = this.#rootOf(at);
      const group = groups.get(root);
      if (group) group.push(id);
      else groups.set(root, [id]);
    }
    const { compare } = new Intl.Collator();
    return [...groups.values()].sort((a, b) => b.length - a.length || compare(a[0]!, b[0]!));
  }

  #rootOf(at: number): number {
    let root = at;
    while (this.#parents[root] !== root) root = this.#parents[root]!;
    for (let step = at; step !== root; ) {
      const next = this.#parents[step]!;
      this.#parents[step] = root;
      step = next;
    }
    return root;
  }
}
