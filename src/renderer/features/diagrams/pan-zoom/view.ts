/** How a drawing is moved and scaled, in units of its view box. */
export interface View {
  tx: number;
  ty: number;
  scale: number;
}

export const IDENTITY_VIEW: View = { tx: 0, ty: 0, scale: 1 };

const MIN_SCALE = 0.4;
const MAX_SCALE = 6;

/** Scales the drawing so that the point stays where it is. */
export function zoomTowardPoint(view: View, x: number, y: number, factor: number): View {
  const scale = Math.min(MAX_SCALE, Math.max(MIN_SCALE, view.scale * factor));
  if (scale === view.scale) return view;
  return {
    tx: x - ((x - view.tx) / view.scale) * scale,
    ty: y - ((y - view.ty) / view.scale) * scale,
    scale,
  };
}

export const transformOf = ({ tx, ty, scale }: View) => `translate(${tx} ${ty}) scale(${scale})`;
