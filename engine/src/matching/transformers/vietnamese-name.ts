import { plainText } from '../letters/folding.ts';

const surnames = new Set(
  'nguyen tran le pham hoang huynh phan vu vo dang bui do ho ngo duong ly dinh trinh doan truong luong'.split(' '),
);

interface VietnameseName {
  given: readonly string[];
  family: readonly string[];
  /** The V of Văn for men, the T of Thị for women: the whole word could be somebody's first name, as Vân is. */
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
  // First names that begin with it are Vietnamese ones, although the surname is a rare one or misspelt.
  const isFirst = name.family.length === 1 && middleAt === 1;
  const surnameAt = isFirst ? 0 : plain.findIndex((word) => surnames.has(word));
  if (middleAt < 0 || surnameAt < 0 || plain.some((word) => word === 'der' || word === 'den')) return undefined;
  return {
    given: words.filter((_word, at) => at !== middleAt && at !== surnameAt),
    family: [words[surnameAt]!],
    middle: plain[middleAt]![0]!,
    whole: [],
  };
}
