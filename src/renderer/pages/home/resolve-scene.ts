// Points that drift, join their neighbours and are drawn to the one in the middle: records that become an entity.

const NODE_COUNT = 30;
const NODE_COLORS = ['#E5302C', '#7C3AED', '#D97706', '#0EA5E9', '#16A34A'] as const;
const LINK_COLOR = '#C9CED6';
const ENTITY_COLOR = '#E5302C';
/**
 * Nodes keep this far from the edges, in CSS pixels.
 */
const MARGIN = 6;
/** Two nodes that are closer than this are joined. */
const LINK_REACH = 104;
const ENTITY_REACH = 158;

interface Node {
  x: number;
  y: number;
  dx: number;
  dy: number;
  radius: number;
  color: string;
}

export interface Size {
  width: number;
  height: number;
}

export function scatterNodes({ width, height }: Size): Node[] {
  // Between -0.085 and 0.085 pixels a move; at 60 moves a second that is about 5 pixels a second
  // at most on each axis.
  const velocity = () => (Math.random() - 0.5) * 0.17;
  return Array.from({ length: NODE_COUNT }, (_, at) => ({
    x: Math.random() * width,
    y: Math.random() * height,
    dx: velocity(),
    dy: velocity(),
    radius: 1.6 + Math.random() * 2,
    color: NODE_COLORS[at % NODE_COLORS.length]!,
  }));
}

/**
 * Changes the nodes in place, one step per call.
 */
export function moveNodes(nodes: readonly Node[], { width, height }: Size): void {
  for (const node of nodes) {
    node.x += node.dx;
    node.y += node.dy;
    // Turning alone isn't enough: a node well outside, as after the window became narrower, would
    // turn on each move and never get back. The clamp below puts it on the margin. At a width of
    // 480, a node at 474.05 turns round and is set to 474.
    if (node.x < MARGIN || node.x > width - MARGIN) node.dx = -node.dx;
    if (node.y < MARGIN || node.y > height - MARGIN) node.dy = -node.dy;
    node.x = Math.min(Math.max(node.x, MARGIN), width - MARGIN);
    node.y = Math.min(Math.max(node.y, MARGIN), height - MARGIN);
  }
}

/**
 * Paints from back to front: links, dashed lines to the middle, nodes, then the entity on top.
 * Sizes are in CSS pixels, as the caller has scaled the context.
 */
export function drawScene(
  context: CanvasRenderingContext2D,
  nodes: readonly Node[],
  { width, height }: Size,
  time: number,
): void {
  const middle = { x: width / 2, y: height / 2 };
  const line = (from: { x: number; y: number }, to: { x: number; y: number }, opacity: number) => {
    context.globalAlpha = opacity;
    context.beginPath();
    context.moveTo(from.x, from.y);
    context.lineTo(to.x, to.y);
    context.stroke();
  };
  const distance = (a: Node, b: { x: number; y: number }) => Math.hypot(a.x - b.x, a.y - b.y);

  context.clearRect(0, 0, width, height);
  context.lineWidth = 1;
  context.strokeStyle = LINK_COLOR;
  nodes.forEach((node, at) => {
    // Starting after the node itself takes each pair once, 435 for 30 nodes. The line fades with
    // distance: 52 pixels apart is half the reach, so its opacity is 0.21.
    for (const other of nodes.slice(at + 1)) {
      const apart = distance(node, other);
      if (apart < LINK_REACH) line(node, other, (1 - apart / LINK_REACH) * 0.42);
    }
  });

  context.lineWidth = 1.2;
  context.strokeStyle = ENTITY_COLOR;
  context.setLineDash([3, 6]);
  // A falling offset moves the dashes along the line, from the node towards the middle.
  context.lineDashOffset = -22 * time;
  for (const node of nodes) {
    const apart = distance(node, middle);
    if (apart < ENTITY_REACH) line(node, middle, (1 - apart / ENTITY_REACH) * 0.55);
  }
  // The context keeps its dash pattern, so without this the entity's outline and the links of the
  // next drawing would be dashed.
  context.setLineDash([]);

  // The last line left its own opacity behind.
  context.globalAlpha = 1;
  for (const { x, y, radius, color } of nodes) fillCircle(context, x, y, radius, color);
  // The radius swings between about 14.6 and 19.4, and is 17 at time 0.
  drawEntity(context, middle, 17 * (1 + 0.14 * Math.sin(0.85 * time)));
}

function drawEntity(context: CanvasRenderingContext2D, { x, y }: { x: number; y: number }, radius: number): void {
  const glow = context.createRadialGradient(x, y, 0, x, y, 2.6 * radius);
  // Adds two hex digits of opacity, about 30% in the centre and 0 at the rim, so `ENTITY_COLOR`
  // has to stay in the six-digit form.
  glow.addColorStop(0, `${ENTITY_COLOR}4D`);
  glow.addColorStop(1, `${ENTITY_COLOR}00`);
  fillCircle(context, x, y, 2.6 * radius, glow);
  fillCircle(context, x, y, radius, ENTITY_COLOR);

  // A small figure, a ring above an arc. Its size is fixed and fits inside the entity at its
  // smallest, so it doesn't swell with the circle.
  context.strokeStyle = 'rgb(255 255 255 / 0.92)';
  context.lineWidth = 1.8;
  context.beginPath();
  context.arc(x, y - 3.5, 3.4, 0, 2 * Math.PI);
  context.stroke();
  context.beginPath();
  context.arc(x, y + 7.5, 6, 1.15 * Math.PI, 1.85 * Math.PI);
  context.stroke();
}

function fillCircle(
  context: CanvasRenderingContext2D,
  x: number,
  y: number,
  radius: number,
  style: string | CanvasGradient,
): void {
  context.fillStyle = style;
  context.beginPath();
  context.arc(x, y, radius, 0, 2 * Math.PI);
  context.fill();
}
