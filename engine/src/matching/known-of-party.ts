import { getOrMake } from '../get-or-make.ts';
import { isSameList } from './content-order.ts';
import type { Comparison } from './evidence.ts';
import { shareText, type Texts, type Values } from './texts.ts';

/** What a record and the others of its party tell of him. */
export interface Known {
  readonly values: Values;
  /** Each of them whole: the street of one and the house number of another are no address. */
  readonly homes: readonly Values[];
  /** By resolver, the places of the homes that hold a text. Only known of whoever has many. */
  places?: ReadonlyMap<string, ReadonlyMap<string, readonly number[]>>;
}

/** Each once. Mostly, the others of a party say nothing new. */
function textsOf(own: Values, others: readonly Values[], id: string): Texts {
  let texts = own[id]!;
  for (const { [id]: told } of others) {
    if (told === texts || told!.length === 0) continue;
    for (const text of told!) if (!texts.includes(text)) texts = [...texts, text];
  }
  return texts;
}

/** Whoever sends gifts has dozens of homes, and each of his records is compared with each of another such person. */
const MANY_PAIRS = 64;

export function knownOfParties({ sharedResolvers, homeResolvers }: Comparison) {
  const hasHome = (values: Values) => homeResolvers.some((id) => values[id]!.length > 0);
  function areOneHome(a: Values, b: Values): boolean {
    for (const id of homeResolvers) if (!isSameList(a[id]!, b[id]!)) return false;
    return true;
  }
  const saysAllOf = (home: Values, other: Values) =>
    homeResolvers.every((id) => other[id]!.every((text) => home[id]!.includes(text)));
  function countShared(a: Values, b: Values): number {
    let count = 0;
    for (const id of homeResolvers) if (shareText(a[id]!, b[id]!)) count++;
    return count;
  }
  function livingAt({ values }: Known, home: Values | undefined): Values {
    // Mostly it's his own.
    if (!home || areOneHome(values, home)) return values;
    const living: Record<string, Texts> = { ...values };
    for (const id of homeResolvers) living[id] = home[id]!;
    return living;
  }

  function placesOf(known: Known): NonNullable<Known['places']> {
    const places = new Map(homeResolvers.map((id) => [id, new Map<string, number[]>()]));
    for (const [place, home] of known.homes.entries())
      for (const [id, byText] of places) for (const text of home[id]!) getOrMake(byText, text, () => []).push(place);
    known.places = places;
    return places;
  }
  /** The same two as if each were compared with each. */
  function nearestOfMany(a: Known, b: Known): [Values, Values] {
    const places = b.places ?? placesOf(b);
    let [own, other] = [a.homes[0]!, b.homes[0]!];
    let most = 0;
    for (const home of a.homes) {
      const atMost = [...places].filter(([id, byText]) => home[id]!.some((text) => byText.has(text))).length;
      if (atMost <= most) continue;
      const counts = new Map<number, number>();
      for (const [id, byText] of places) {
        const shared = new Set(home[id]!.flatMap((text) => byText.get(text) ?? []));
        for (const place of shared) counts.set(place, (counts.get(place) ?? 0) + 1);
      }
      const best = Math.max(most, ...counts.values());
      if (best === most) continue;
      const place = Math.min(...[...counts].filter(([, count]) => count === best).map(([place]) => place));
      [own, other, most] = [home, b.homes[place]!, best];
    }
    return [own, other];
  }

  return {
    hasHome,
    areOneHome,
    withoutHome: (values: Values): Values => ({
      ...values,
      ...Object.fromEntries(homeResolvers.map((id) => [id, []])),
    }),
    /** A record under its own name, with what others of its party say besides. */
    together(own: Values, others: readonly Values[]): Known {
      const values: Record<string, Texts> = { ...own };
      for (const id of sharedResolvers) values[id] = textsOf(own, others, id);
      const homes: Values[] = [];
      for (const told of [own, ...others])
        if (hasHome(told) && !homes.some((home) => areOneHome(home, told))) homes.push(told);
      const withStreet = homes.filter(({ street }) => street!.length > 0);
      // A mere city is no second home beside an address there.
      const isPlaceOf = (home: Values) =>
        home.street!.length === 0 && withStreet.some((other) => saysAllOf(other, home));
      return { values, homes: homes.filter((home) => !isPlaceOf(home)) };
    },
    /** As if each lived in one home only: in those two that have most in common. */
    atNearestHomes(a: Known, b: Known): [Values, Values] {
      if (a.homes.length * b.homes.length > MANY_PAIRS) {
        const [home, otherHome] = nearestOfMany(a, b);
        return [livingAt(a, home), livingAt(b, otherHome)];
      }
      let [own, other] = [a.homes[0], b.homes[0]];
      if (a.homes.length < 2 && b.homes.length < 2) return [livingAt(a, own), livingAt(b, other)];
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
