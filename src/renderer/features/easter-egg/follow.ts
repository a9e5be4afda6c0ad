/** So far to the right counts as going after the rabbit. */
const FOLLOW_DISTANCE_PX = 100;

/**
 * Where the pointer's way to the right is counted from after this move: the leftmost place since it entered the bar.
 * Null while it is outside.
 */
export function followPointer(
  anchor: number | null,
  { clientX: x, clientY: y }: Pick<PointerEvent, 'clientX' | 'clientY'>,
  bar: Pick<DOMRect, 'left' | 'right' | 'top' | 'bottom'>,
): number | null | 'followed' {
  if (x < bar.left || x > bar.right || y < bar.top || y > bar.bottom) return null;
  if (anchor === null || x < anchor) return x;
  return x >= anchor + FOLLOW_DISTANCE_PX ? 'followed' : anchor;
}
