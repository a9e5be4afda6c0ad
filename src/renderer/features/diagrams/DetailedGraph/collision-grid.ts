/** Files discs by where they are about to be, so that each meets only those that are near. */
export class CollisionGrid {
  /** Per disc the cell that it lies in. */
  private readonly cellOf: Int32Array;
  /** The discs, cell by cell and within a cell in their own order. */
  private readonly sorted: Int32Array;
  private starts = new Int32Array(0);
  private largest = new Float64Array(0);
  private left = 0;
  private top = 0;
  private side = 1;
  private columns = 1;
  private rows = 1;
  private maxRadius = 0;

  constructor(capacity: number) {
    this.cellOf = new Int32Array(capacity);
    this.sorted = new Int32Array(capacity);
  }

  build(
    x: Float64Array,
    y: Float64Array,
    vx: Float64Array,
    vy: Float64Array,
    radii: Float64Array,
    cellSize: number,
  ): void {
    const count = radii.length;
    let [left, top, right, bottom] = [Infinity, Infinity, -Infinity, -Infinity];
    for (let i = 0; i < count; i++) {
      const px = x[i]! + vx[i]!;
      const py = y[i]! + vy[i]!;
      if (px < left) left = px;
      if (px > right) right = px;
      if (py < top) top = py;
      if (py > bottom) bottom = py;
    }
    // Few discs far apart must not ask for millions of cells.
    const most = 4 * count + 16;
    let side = Math.max(cellSize, 1e-6);
    const area = (right - left + side) * (bottom - top + side);
    if (area / side ** 2 > most) side = Math.sqrt(area / most);
    const columns = Math.floor((right - left) / side) + 1;
    const rows = Math.floor((bottom - top) / side) + 1;
    const cells = columns * rows;
    Object.assign(this, { left, top, side, columns, rows });

    if (this.largest.length < cells) {
      this.starts = new Int32Array(cells + 1);
      this.largest = new Float64Array(cells);
    } else {
      this.starts.fill(0, 0, cells + 1);
      this.largest.fill(0, 0, cells);
    }
    const { cellOf, starts, largest, sorted } = this;
    this.maxRadius = 0;
    for (let i = 0; i < count; i++) {
      const column = Math.floor((x[i]! + vx[i]! - left) / side);
      const row = Math.floor((y[i]! + vy[i]! - top) / side);
      const cell = row * columns + column;
      cellOf[i] = cell;
      starts[cell]!++;
      if (radii[i]! > largest[cell]!) largest[cell] = radii[i]!;
      if (radii[i]! > this.maxRadius) this.maxRadius = radii[i]!;
    }
    // From counts to the ends of the slices; filling them from behind leaves their starts.
    for (let cell = 1; cell <= cells; cell++) starts[cell]! += starts[cell - 1]!;
    for (let i = count - 1; i >= 0; i--) sorted[--starts[cellOf[i]!]!] = i;
  }

  /** Visits every later disc that may overlap one at this place. */
  visitLater(disc: number, px: number, py: number, radius: number, visit: (other: number) => void): void {
    const { left, top, side, columns, rows, starts, largest, sorted } = this;
    const reach = radius + this.maxRadius;
    const firstColumn = Math.max(0, Math.floor((px - reach - left) / side));
    const lastColumn = Math.min(columns - 1, Math.floor((px + reach - left) / side));
    const firstRow = Math.max(0, Math.floor((py - reach - top) / side));
    const lastRow = Math.min(rows - 1, Math.floor((py + reach - top) / side));
    for (let row = firstRow; row <= lastRow; row++) {
      const cellTop = top + row * side;
      const dy = Math.max(cellTop - py, 0, py - cellTop - side);
      for (let column = firstColumn; column <= lastColumn; column++) {
        const cell = row * columns + column;
        const start = starts[cell]!;
        const end = starts[cell + 1]!;
        if (start === end) continue;
        const cellLeft = left + column * side;
        const dx = Math.max(cellLeft - px, 0, px - cellLeft - side);
        if (dx * dx + dy * dy >= (radius + largest[cell]!) ** 2) continue;
        for (let at = start; at < end; at++) if (sorted[at]! > disc) visit(sorted[at]!);
      }
    }
  }
}
