// Where things stand in the scene, in its own pixels.

export const WIDTH = 288;
export const HEIGHT = 168;

export interface Box {
  readonly x: number;
  readonly y: number;
  readonly width: number;
  readonly height: number;
}

/** An ellipse. */
export const POND = { x: 196, y: 114, radiusX: 84, radiusY: 46 } as const;
export const ANGLER_AT = { x: 72, y: 104 } as const;
export const RABBIT_AT = { x: 30, y: 128 } as const;
export const SIGN: Box = { x: 10, y: 52, width: 48, height: 12 };
export const CAST_AREA = { left: 146, right: 262, top: 96, bottom: 148 } as const;

/** Its frame, and what it holds. */
export const METER = {
  frame: { x: 96, y: 14, width: 32, height: 140 },
  track: { x: 101, y: 19, width: 17, height: 130 },
  progress: { x: 121, y: 19, width: 4, height: 130 },
} as const satisfies Record<string, Box>;

export const CARD: Box = { x: 132, y: 18, width: 148, height: 132 };
export const OPEN_BUTTON: Box = { x: CARD.x + 10, y: CARD.y + 88, width: CARD.width - 20, height: 15 };
export const BACK_BUTTON: Box = { ...OPEN_BUTTON, y: CARD.y + 108 };
export const CLOSE_BUTTON: Box = { x: 271, y: 6, width: 11, height: 11 };

/** How far out from the pond's centre: 1 is its shore. */
export const pondDistance = (x: number, y: number): number =>
  ((x - POND.x) / POND.radiusX) ** 2 + ((y - POND.y) / POND.radiusY) ** 2;

export const onWater = (x: number, y: number, margin: number): boolean => pondDistance(x, y) <= 1 - margin;
