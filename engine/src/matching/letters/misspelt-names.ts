import { isArabic } from './arabic-names.ts';
import { haveSameSound } from './other-scripts.ts';
import { isWithinErrors } from './typing-errors.ts';

/** What a name may have lost on its way: the longer it is, the more of it still tells. */
export function isMisspelt(a: string, b: string, limit = 3): boolean {
  if (a === b) return true;
  const isSameSound = haveSameSound(a, b);
  if (isSameSound !== undefined) return isSameSound;
  const longer = Math.max(a.length, b.length);
  const errors = Math.min(limit, longer < 5 ? 1 : longer < 9 ? 2 : 3);
  return longer > 2 && isWithinErrors(a, b, errors);
}

export interface NameKnowledge {
  isCommon(name: string): boolean;
  /** Whether anybody in the world is called so. */
  isKnown(name: string): boolean;
}

/**
 * Whether a first name can be another one with typing errors. Brothers and sisters have names that are as close:
 * two common names are never errors of each other, and neither are the forms of a name for men and women. People get
 * the first letter right: Kaisen and Jaisen are two. In four letters, another one makes another name: Juno and Jano.
 */
export function isMisspeltFirstName(a: string, b: string, knowledge: NameKnowledge, limit?: number): boolean {
  if (a === b) return true;
  const isSameSound = haveSameSound(a, b);
  if (isSameSound !== undefined) return isSameSound;
  const { isCommon } = knowledge;
  if (a[0] !== b[0] && !(a[0] === b[1] && a[1] === b[0])) {
    return isFirstLetterWrong(a, b, knowledge) || isFirstLetterWrong(b, a, knowledge);
  }
  if ((isCommon(a) && isCommon(b)) || !isMisspelt(a, b, limit)) return false;
  // Where vowels are left out, each letter counts: محمد and محمود are brothers.
  if (isArabic(a)) return false;
  const [shorter, longer] = a.length <= b.length ? [a, b] : [b, a];
  if (longer.length > shorter.length && longer.startsWith(shorter) && /[ae]$/.test(longer)) {
    // Sophi lacks its last letter, Michaela doesn't have one too many.
    return isCommon(longer) && !isCommon(shorter);
  }
  if (longer.length < 5 && hasOtherLetter(a, b) && !isCommon(a) && !isCommon(b)) return false;
  return !(a.slice(0, -1) === b.slice(0, -1) && /[aeiouy]$/.test(a) && /[aeiouy]$/.test(b));
}

/** Nobody is called Rhomas, so that he is Thomas. */
const isFirstLetterWrong = (name: string, other: string, { isCommon, isKnown }: NameKnowledge) =>
  name.length > 3 &&
  name.length === other.length &&
  name.slice(1) === other.slice(1) &&
  isCommon(other) &&
  !isKnown(name);

/** Samir and Samer, but not Eleanor and Elanor. */
export const hasOtherLetter = (a: string, b: string) =>
  a.length === b.length && [...a].toSorted().join() !== [...b].toSorted().join();
