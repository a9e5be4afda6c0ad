import { plainText } from '../letters/folding.ts';

const surnames = new Set(
  'nguyen tran le pham hoang huynh phan vu vo dang bui do ho ngo duong ly dinh trinh doan truong luong'.split(' '),
);

interface VietnameseName {
  given: readonly string[];
  family: readonly string[];
  /** Văn for men, Thị for women. */
  middle: string;
  whole: readonly string[];
}

/**
 * Nguyễn Văn Anh is a man and Nguyễn Thị Anh a woman, wherever a form has put the three words. Undefined: the name is none
 * of this kind. In Dutch names more words stand between "van" and the surname, or nothing but a first name before it.
 */
export function asVietnameseName(name: {
  given: readonly string[];
  family: readonly string[];
}): VietnameseName | undefined {
  if (name.given.length + name.family.length < 3) return undefined;
  const words = [...name.family, ...name.given];
  const plain = words.map(plainText);
  const middleAt = plain.findIndex((word) => word === 'van' || word === 'thi');
  const surnameAt = plain.findIndex((word) => surnames.has(word));
  if (middleAt < 0 || surnameAt < 0 || plain.some((word) => word === 'der' || word === 'den')) return undefined;
  return {
    given: words.filter((_word, at) => at !== middleAt && at !== surnameAt),
    family: [words[surnameAt]!],
    middle: words[middleAt]!,
    whole: [],
  };
}
