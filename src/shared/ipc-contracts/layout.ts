import { number, record } from './coerced.ts';

/** Column key to pixels; what is no width is left out. */
export const columnWidthsSchema = record.transform((widths) =>
  Object.fromEntries(
    Object.entries(widths)
      .map(([column, width]) => [column, Number(width)] as const)
      .filter(([, width]) => Number.isFinite(width) && width > 0),
  ),
);

export const diagramHeightSchema = number.nullable();
