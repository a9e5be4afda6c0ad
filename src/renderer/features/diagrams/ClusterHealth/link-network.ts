import type { MatchModel } from '../MatchExplainer/match-path.ts';

/** What it takes to separate two linked records. */
export interface LinkCut {
  /** The number of links that have to go, counted up to the cap. */
  lambda: number;
  /** How many records the smaller part would have; 0 when the cap was reached. */
  smallerSide: number;
}

/**
 * The links of an entity, numbered: a large one needs tens of thousands of searches through them. Each link is two ways,
 * one in each direction, and a route takes a way for itself.
 */
export class LinkNetwork {
  private readonly numberOf: ReadonlyMap<string, number>;
  /** The ways from a record begin here and end where the next one's begin. */
  private readonly starts: Int32Array;
  private readonly targets: Int32Array;
  /** The same link in the other direction. */
  private readonly twins: Int32Array;
  private readonly isTaken: Uint8Array;
  /** The way by which the current search reached a record. */
  private readonly cameBy: Int32Array;
  private readonly reachedIn: Int32Array;
  /** The way from a record to the sink, for the search in which it is free. */
  private readonly lastWay: Int32Array;
  private readonly endsIn: Int32Array;
  private readonly queue: Int32Array;
  private search = 0;
  private reached = 0;

  constructor({ ids, neighbors, pairs }: Pick<MatchModel, 'ids' | 'neighbors' | 'pairs'>) {
    this.numberOf = new Map(ids.map((id, node) => [id, node]));
    const count = ids.length;
    this.starts = new Int32Array(count + 1);
    for (const [node, id] of ids.entries()) this.starts[node + 1] = this.starts[node]! + neighbors.get(id)!.length;
    const ways = this.starts[count]!;
    this.targets = new Int32Array(ways);
    this.twins = new Int32Array(ways);
    this.isTaken = new Uint8Array(ways);
    const next = this.starts.slice();
    for (const pair of pairs) {
      const [a, b] = [this.numberOf.get(pair.a)!, this.numberOf.get(pair.b)!];
      const there = next[a]!++;
      const back = next[b]!++;
      this.targets[there] = b;
      this.targets[back] = a;
      this.twins[there] = back;
      this.twins[back] = there;
    }
    this.cameBy = new Int32Array(count);
    this.reachedIn = new Int32Array(count);
    this.lastWay = new Int32Array(count);
    this.endsIn = new Int32Array(count);
    this.queue = new Int32Array(count);
  }

  /** How many independent routes lead from one record to another, up to the cap, and what is cut off where they are fewer. */
  cut(sourceId: string, sinkId: string, cap: number): LinkCut {
    const [source, sink] = [this.numberOf.get(sourceId), this.numberOf.get(sinkId)];
    if (source === undefined || sink === undefined || source === sink) return { lambda: 0, smallerSide: 0 };
    const used: number[] = [];
    let lambda = 0;
    while (lambda < cap && this.findRoute(source, sink)) {
      for (let node = sink; node !== source; ) {
        const way = this.cameBy[node]!;
        const twin = this.twins[way]!;
        // Going back over a way frees it again.
        if (this.isTaken[twin]) this.isTaken[twin] = 0;
        else this.isTaken[way] = 1;
        used.push(way, twin);
        node = this.targets[twin]!;
      }
      lambda++;
    }
    const side = this.reached;
    for (const way of used) this.isTaken[way] = 0;
    if (lambda === cap) return { lambda, smallerSide: 0 };
    this.findRoute(source, -1);
    return { lambda, smallerSide: Math.min(side, this.reached - side) };
  }

  /** Spreads from the source over free ways until a record is reached that has one to the sink. */
  private findRoute(source: number, sink: number): boolean {
    const { starts, targets, twins, isTaken, cameBy, reachedIn, lastWay, endsIn, queue } = this;
    const search = ++this.search;
    if (sink >= 0) {
      for (let way = starts[sink]!; way < starts[sink + 1]!; way++) {
        const twin = twins[way]!;
        if (isTaken[twin]) continue;
        endsIn[targets[way]!] = search;
        lastWay[targets[way]!] = twin;
      }
    }
    queue[0] = source;
    reachedIn[source] = search;
    this.reached = 1;
    for (let at = 0; at < this.reached; at++) {
      const from = queue[at]!;
      if (endsIn[from] === search) {
        cameBy[sink] = lastWay[from]!;
        return true;
      }
      for (let way = starts[from]!; way < starts[from + 1]!; way++) {
        const to = targets[way]!;
        if (reachedIn[to] === search || isTaken[way]) continue;
        reachedIn[to] = search;
        cameBy[to] = way;
        if (endsIn[to] === search) {
          cameBy[sink] = lastWay[to]!;
          return true;
        }
        queue[this.reached++] = to;
      }
    }
    return false;
  }
}
