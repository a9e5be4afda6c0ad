import { z } from 'zod';
import type { ColumnMapping } from './ipc-contracts/common.ts';

/** The target of a column that holds a person's whole name. It is no field of any schema. */
export const FULL_NAME_FIELD = '__fullName';

/** The fields that a whole name feeds, in the order in which a split fills them. */
export const FULL_NAME_PARTS = ['firstName', 'lastName'] as const;

/** Words that belong to the surname after them. */
export const PARTICLES: ReadonlySet<string> = new Set(
  'van von der den de del della di da dos du la le el al bin ibn bint abu mac mc st'.split(' '),
);

/** Whether we split whole names, or the engine is given them unsplit, as the last name. */
export type FullNameMode = 'split' | 'engine';

export function supportsFullName(fieldIds: readonly string[]): boolean {
  return FULL_NAME_PARTS.every((part) => fieldIds.includes(part));
}

export function splitFullName(raw: string): { firstName: string; lastName: string } {
  const name = raw.trim().replace(/\s+/g, ' ');
  const comma = name.indexOf(',');
  if (comma > 0) return { lastName: name.slice(0, comma).trim(), firstName: name.slice(comma + 1).trim() };

  const all = name.split(' ');
  const suffixesAt = all.findLastIndex((word, at) => at === 0 || !isSuffix(word)) + 1;
  const words = all.slice(0, suffixesAt);
  const [start, end] = capsRun(words) ?? [particlesStart(words), words.length];
  const lastName = [...words.slice(start, end), ...all.slice(suffixesAt)];
  return { firstName: words.toSpliced(start, end - start).join(' '), lastName: lastName.join(' ') };
}

/** No surname by itself. It stays with the surname, since it tells a son from his father. */
const isSuffix = (word: string) => /^(?:II|III|IV|JR|SR|PHD)$/i.test(word.replaceAll('.', ''));

/** Many sources write the surname in capitals, wherever it stands: "BERG Anna", "Anna DE LA CRUZ Ortiz". */
function capsRun(words: string[]): [start: number, end: number] | undefined {
  const isUpperCase = (word: string) => word === word.toUpperCase();
  if (words.every(isUpperCase)) return undefined;
  // Two letters side by side: initials such as "J." and "J.R." are capitals in every name.
  const isCapitalWord = (word: string) => isUpperCase(word) && /\p{L}\p{M}*\p{L}/u.test(word);
  const start = words.findIndex(isCapitalWord);
  if (start === -1) return undefined;
  const length = words.slice(start).findIndex((word) => !isCapitalWord(word));
  return [start, length === -1 ? words.length : start + length];
}

function particlesStart(words: string[]): number {
  const isParticle = (word: string) => PARTICLES.has(word.toLowerCase().replaceAll('.', ''));
  let start = words.length - 1;
  while (start > 1 && isParticle(words[start - 1]!)) start--;
  return start;
}

const transformersSchema = z.object({ transformers: z.array(z.unknown()) });
const identifiedSchema = z.object({ id: z.string() });
const lastNameFieldSchema = z.object({
  type: z.literal('field'),
  attributes: z.object({ path: z.literal('lastName') }),
});
/** Only this version takes a lone last name of several words for a whole name. */
const nameNormalizerSchema = z.object({
  type: z.literal('normalizename'),
  meta: z.object({ version: z.literal(2) }),
  inputPins: z.object({ lastName: z.object({ sourceID: z.string() }) }),
});

/** Whether the engine with this rule configuration parses a whole name that it is given as the last name. */
export function engineReadsWholeName(ruleConfiguration: unknown): boolean {
  const { data } = transformersSchema.safeParse(ruleConfiguration);
  const byId = new Map(
    data?.transformers.map((transformer) => [identifiedSchema.safeParse(transformer).data?.id, transformer]),
  );
  return [...byId.values()].some((transformer) => {
    const normalizer = nameNormalizerSchema.safeParse(transformer).data;
    return (
      normalizer !== undefined &&
      lastNameFieldSchema.safeParse(byId.get(normalizer.inputPins.lastName.sourceID)).success
    );
  });
}

export function fullNameMode(ruleConfiguration: unknown, columnMapping: ColumnMapping): FullNameMode {
  const targets = Object.values(columnMapping);
  // With a name part from another column, the engine would take the whole name for the surname.
  const isAlone = targets.includes(FULL_NAME_FIELD) && !FULL_NAME_PARTS.some((part) => targets.includes(part));
  return isAlone && engineReadsWholeName(ruleConfiguration) ? 'engine' : 'split';
}
