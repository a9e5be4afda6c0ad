import type { Record as EntityRecord } from '../../../../shared/record-fields.ts';
import { NO_VALUE, type RecordGroup } from '../../../lib/entity-graph.ts';
import { groupColor, UNKNOWN_COLOR } from '../../../lib/palette.ts';

export interface RankedGroup extends RecordGroup {
  color: string;
  /** Its records have no value to filter by. */
  isUnknown: boolean;
}

/** The larger a group, the earlier, and each with its colour; the records without a value come last, whatever their number. */
export function rankedGroups(groups: readonly RecordGroup[], unknownLabel: string): RankedGroup[] {
  return [...groups]
    .sort(
      (x, y) =>
        Number(x.id === NO_VALUE) - Number(y.id === NO_VALUE) ||
        y.records.length - x.records.length ||
        x.id.localeCompare(y.id),
    )
    .map((group, rank) => {
      const isUnknown = group.id === NO_VALUE;
      return {
        ...group,
        isUnknown,
        label: isUnknown ? unknownLabel : group.label,
        color: isUnknown ? UNKNOWN_COLOR : groupColor(rank),
      };
    });
}

/** A group's place among the rows of a matrix. */
export interface RecordBlock extends RankedGroup {
  start: number;
  /** The last of its rows. */
  end: number;
}

/** The rows of a matrix: the groups one after the other, each with its records by id. */
export function recordBlocks(groups: readonly RankedGroup[]): { records: EntityRecord[]; blocks: RecordBlock[] } {
  const records: EntityRecord[] = [];
  const { compare } = new Intl.Collator();
  const blocks = groups.map((group) => {
    const start = records.length;
    records.push(...group.records.toSorted((x, y) => compare(x.id, y.id)));
    return { ...group, start, end: records.length - 1 };
  });
  return { records, blocks };
}
