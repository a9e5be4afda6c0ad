import { join } from 'node:path';
import { readNeededFile } from './configuration.ts';
import { plainText } from './letters/folding.ts';

/** The lists that lie beside the configurations: what a language knows and a program doesn't. */
export interface ReferenceLists {
  /** The entries of a list, as they stand in its file. */
  entries(name: ListName): readonly string[];
  /** Entries of the form "key = value, value". */
  pairs(name: ListName): readonly (readonly [key: string, values: string[]])[];
}

export const listNames = [
  'given-names',
  'first-names',
  'nicknames',
  'kindred-names',
  'surnames',
  'name-particles',
  'titles',
  'legal-forms',
  'translated-forms',
  'company-abbreviations',
  'company-words',
  'sister-words',
  'other-names',
  'countries',
  'street-words',
  'city-names',
  'placeholders',
  'company-placeholders',
] as const;
export type ListName = (typeof listNames)[number];

export type ListEntries = ReadonlyMap<ListName, readonly string[]>;

export async function readListEntries(folder: string): Promise<ListEntries> {
  return new Map(
    await Promise.all(
      listNames.map(async (name) => [name, entriesOf(await readNeededFile(join(folder, `${name}.txt`)))] as const),
    ),
  );
}

export const readReferenceLists = async (folder: string) => referenceLists(await readListEntries(folder));

export function referenceLists(lists: ListEntries): ReferenceLists {
  const entries = (name: ListName) => lists.get(name)!;
  return {
    entries,
    pairs: (name) =>
      entries(name).map((entry) => {
        const [key = '', values = ''] = entry.split('=');
        return [key.trim(), values.split(',').flatMap((value) => value.trim() || [])] as const;
      }),
  };
}

const letterOrDigit = /[\p{L}\p{N}]/u;
const sign = /[^\p{L}\p{M}\p{N} ]/u;
const withoutSigns = (text: string) =>
  text
    .toLowerCase()
    .replace(/[^\p{L}\p{M}\p{N}]+/gu, ' ')
    .trim();
const onlyLatin = /^[\p{Script=Latin}\p{P}\p{S} ]*$/u;

/**
 * What programs leave behind: NA, NaN, (blank), #REF!, and numbers of which only the first digits are left. Na, Nan and
 * Blank are names.
 */
const leftBehind = /^(?:NA|NaN|nan|[([<]\p{L}+[)\]>]|#N\/?[AV]|#[\p{Lu}/0]+[!?]|\d(?:[.,]\d+)?[Ee]\+\d+|[Xx]{2,})$/u;

/** Tells texts that stand for no value: "n/a", "-"; in place of a company also "private". */
export function placeholderTest(lists: ReferenceLists, isOfCompany = false): (text: string) => boolean {
  const entries = [
    ...lists.entries('placeholders').filter((entry) => !entry.endsWith('@')),
    ...(isOfCompany ? lists.entries('company-placeholders') : []),
  ];
  // In Latin letters, a Chinese word for nothing would be a name.
  const placeholders = new Set(
    entries.flatMap((entry) => [withoutSigns(entry), ...(onlyLatin.test(entry) ? [plainText(entry)] : [])]),
  );
  const longest = Math.max(...entries.map((entry) => entry.length)) + 2;
  // Every field of every record is asked, and nearly all hold a value.
  return (text) => {
    if (!letterOrDigit.test(text)) return true;
    if (text.length > longest) return false;
    if (leftBehind.test(text)) return true;
    return placeholders.has(sign.test(text) ? withoutSigns(text) : text.toLowerCase());
  };
}

function entriesOf(text: string): string[] {
  return text
    .split(/\r?\n/)
    .map((line) =>
      line
        .replace(/^\uFEFF/, '')
        .replace(/#.*/, '')
        .trim(),
    )
    .filter((line) => line !== '');
}
