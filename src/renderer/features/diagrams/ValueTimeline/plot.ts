import type { Observation, Timeline, TimelineRow } from './timeline.ts';

export const PLOT = { left: 200, right: 1044, top: 50, bottom: 450 };
/** How near the pointer has to come to a dot. */
const REACH = 10;

/** Where rows and times lie in the drawing. */
export function plotOf({ rows, start, end }: Timeline) {
  const rowHeight = (PLOT.bottom - PLOT.top) / Math.max(1, rows.length);
  const xOf = (time: number) => PLOT.left + ((time - start) / (end - start)) * (PLOT.right - PLOT.left);
  const middleOf = (row: number) => PLOT.top + (row + 0.5) * rowHeight;
  const rowAt = (y: number): TimelineRow | undefined => rows[Math.floor((y - PLOT.top) / rowHeight)];

  /** The dot that is nearest, where one is near enough. */
  const observationAt = ({ x, y }: { x: number; y: number }): Observation | undefined => {
    let nearest: Observation | undefined;
    let least = REACH;
    rows.forEach(({ observations }, row) => {
      const distanceY = middleOf(row) - y;
      if (Math.abs(distanceY) > REACH) return;
      for (const observation of observations) {
        const distance = Math.hypot(xOf(observation.time) - x, distanceY);
        if (distance > least) continue;
        nearest = observation;
        least = distance;
      }
    });
    return nearest;
  };
  return { rowHeight, xOf, middleOf, rowAt, observationAt };
}

const DAYS_UP_TO_MS = 5_184_000_000;

/** Five times with their labels: days for a span of less than 60 of them, else months. */
export function ticksOf({ start, end }: Timeline): { time: number; label: string }[] {
  return [0, 0.25, 0.5, 0.75, 1].map((part) => {
    const time = start + part * (end - start);
    return { time, label: isoDay(time).slice(0, end - start < DAYS_UP_TO_MS ? undefined : -3) };
  });
}

export function isoDay(time: number): string {
  return new Date(time).toISOString().split('T')[0]!;
}
