import { isSameList } from './content-order.ts';
import type { Comparison } from './evidence.ts';
import { shareText, type Texts, type Values } from './texts.ts';

/** What a record and the others of its party tell of him. */
export interface Known {
  readonly values: Values;
  /** Each of them whole: the street of one and the house number of another are no address. */
  readonly homes: readonly Values[];
}

export function knownOfParties({ sharedResolvers, homeResolvers }: Comparison) {
  const hasHome = (values: Values) => homeResolvers.some((id) => values[id]!.length > 0);
  const areOneHome = (a: Values, b: Values) => homeResolvers.every((id) => isSameList(a[id]!, b[id]!));
  const countShared = (a: Values, b: Values) => homeResolvers.filter((id) => shareText(a[id]!, b[id]!)).length;
  const livingAt = ({ values }: Known, home: Values | undefined): Values =>
    home ? { ...values, ...Object.fromEntries(homeResolvers.map((id) => [id, home[id]!])) } : values;

  return {
    hasHome,
    areOneHome,
    /** A record under its own name, with what others of its party say besides. */
    together(own: Values, others: readonly Values[]): Known {
      const values: Record<string, Texts> = { ...own };
      for (const id of sharedResolvers)
        values[id] = [...new Set([...own[id]!, ...others.flatMap((other) => other[id]!)])];
      const homes: Values[] = [];
      for (const told of [own, ...others])
        if (hasHome(told) && !homes.some((home) => areOneHome(home, told))) homes.push(told);
      return { values, homes };
    },
    /** As if each lived in one home only: in those two that have most in common. */
    atNearestHomes(a: Known, b: Known): [Values, Values] {
      let [own, other] = [a.homes[0], b.homes[0]];
      let most = 0;
      for (const home of a.homes) {
        for (const otherHome of b.homes) {
          const count = countShared(home, otherHome);
          if (count > most) [own, other, most] = [home, otherHome, count];
        }
      }
      return [livingAt(a, own), livingAt(b, other)];
    },
  };
}
