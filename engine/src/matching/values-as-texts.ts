import type { Texts, Values } from './texts.ts';
import { NONE } from './transformers/transformer.ts';

/** Nearly all sets are empty or have one text, which needs no list on its way. */
export function valuesAsTexts(resolvers: readonly { id: string }[]) {
  const ids = resolvers.map(({ id }) => id);
  const none = Object.fromEntries(ids.map((id) => [id, NONE]));
  return {
    textOf: (values: Values) =>
      JSON.stringify(ids.map((id) => (values[id]!.length < 2 ? (values[id]![0] ?? 0) : values[id]))),
    valuesIn(text: string): Values {
      const sets = JSON.parse(text) as (0 | string | Texts)[];
      const values: Record<string, Texts> = { ...none };
      sets.forEach((set, at) => {
        if (set !== 0) values[ids[at]!] = typeof set === 'string' ? [set] : set;
      });
      return values;
    },
  };
}
