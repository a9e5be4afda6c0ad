import type { TFunction } from 'i18next';
import type { Record as EntityRecord } from '../../../shared/record-fields.ts';
import type { SchemaConfig } from '../../../shared/use-cases.ts';
import type { RefusedJoin } from '../../review/refusals.ts';
import { recordName } from './record-name.ts';

/** Why two records stay apart, with what they are called: namesakes are told apart by their ids. */
export function refusedJoinText(
  t: TFunction,
  { reason, a, b }: RefusedJoin,
  records: readonly EntityRecord[],
  config: SchemaConfig,
): string {
  const nameOf = (id: string) => {
    const record = records.find((known) => known.id === id);
    return (record && recordName(record, config)) || id;
  };
  const areNamesakes = nameOf(a) === nameOf(b);
  const told = (id: string) => (areNamesakes ? `${nameOf(id)} (${id})` : nameOf(id));
  return t(`review.apart.${reason}`, { context: config.id, a: told(a), b: told(b) });
}
