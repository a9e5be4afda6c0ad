import { GOLDEN_LABEL_SEPARATOR } from '../../../../shared/external-schema/golden.ts';
import type { GoldenFieldSelection } from '../../../../shared/ipc-contracts/self-run-profiles.ts';

// What is edited is one list of field ids. A separator in it ends the fields that label an entity, and those that the
// golden record leaves out come last.

/** The list of a stored choice. */
export function withSeparator({ order = [], hidden = [], labelCount = 0 }: GoldenFieldSelection): string[] {
  const unticked = new Set(hidden);
  const ticked = order.filter((id) => !unticked.has(id));
  return [
    ...ticked.slice(0, labelCount),
    GOLDEN_LABEL_SEPARATOR,
    ...ticked.slice(labelCount),
    ...order.filter((id) => unticked.has(id)),
  ];
}

/** The choice that a list stands for. */
export function toSelection(list: readonly string[], hidden: ReadonlySet<string>): Required<GoldenFieldSelection> {
  return {
    order: list.filter((id) => id !== GOLDEN_LABEL_SEPARATOR),
    hidden: [...hidden],
    labelCount: labelCountOf(list, hidden),
  };
}

function labelCountOf(list: readonly string[], hidden: ReadonlySet<string>): number {
  const end = list.indexOf(GOLDEN_LABEL_SEPARATOR);
  return list.slice(0, Math.max(end, 0)).filter((id) => !hidden.has(id)).length;
}

export function sameSelection(one: GoldenFieldSelection, other: GoldenFieldSelection): boolean {
  const hidden = new Set(one.hidden);
  return (
    (one.labelCount ?? 0) === (other.labelCount ?? 0) &&
    sameOrder(one.order ?? [], other.order ?? []) &&
    hidden.size === new Set(other.hidden).size &&
    (other.hidden ?? []).every((id) => hidden.has(id))
  );
}

export function sameOrder(one: readonly string[], other: readonly string[]): boolean {
  return one.length === other.length && one.every((id, index) => id === other[index]);
}

/** Takes an entry out and puts it in again at another place; unchanged when there is no such entry or place. */
export function moveKey(list: readonly string[], from: number, to: number): readonly string[] {
  const moved = list[from];
  if (moved === undefined || from === to || to < 0 || to >= list.length) return list;
  return list.toSpliced(from, 1).toSpliced(to, 0, moved);
}
