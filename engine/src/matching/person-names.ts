import { isOfChild } from './dates.ts';
import { type Finding, type Level, type Levels, plain } from './evidence.ts';
import { ANYBODY, firstNamesIn, kindredNamesIn } from './first-names.ts';
import { plainText } from './letters/folding.ts';
import { hasOtherLetter, isMisspelt, isMisspeltFirstName } from './letters/misspelt-names.ts';
import { consonantsOf, writingOf } from './letters/name-sounds.ts';
import { arePinyin, haveSameInitial, haveSameSound, isInitial } from './letters/other-scripts.ts';
import { areTextsSimilar, isWithinErrors } from './letters/typing-errors.ts';
import type { PersonFields, PersonValues } from './person-fields.ts';
import type { Rarity } from './rarity.ts';
import type { ReferenceLists } from './reference-lists.ts';
import { shareText, someFit, type Texts } from './texts.ts';
import { createPersonWords } from './transformers/name-words.ts';

/** محمد is Mohammed, however many are called so. */
const isSameName = (a: string, b: string) => haveSameSound(a, b) ?? writingOf(a) === writingOf(b);

/** Herr Berger, who has no other first name. */
export const isKnownByTitle = ({ ownName, furtherName }: PersonValues) =>
  ownName.length === 0 && furtherName.length > 0;

const addressesOf = ({ furtherName }: PersonValues) => furtherName.filter((address) => address !== ANYBODY);

/** Frau Berger may be Anna, but not Otto. */
export function isOtherThanTitled(lists: ReferenceLists): (titled: PersonValues, named: PersonValues) => boolean {
  const { mayBe } = firstNamesIn(lists);
  return (titled, { ownName }) =>
    isKnownByTitle(titled) &&
    ownName.length > 0 &&
    addressesOf(titled).some((address) => !ownName.some((name) => isInitial(name) || mayBe(name, address)));
}

/** First and last names of two people, also where a file has them in each other's columns or both in one. */
export function nameComparison(
  { firstName, lastName }: Pick<Levels<PersonFields>, 'firstName' | 'lastName'>,
  lists: ReferenceLists,
  { rarityOf, rarestShared, countOf, isOfMany }: Rarity<PersonValues>,
): (a: PersonValues, b: PersonValues) => Finding[] {
  const givenNames = new Set(lists.entries('given-names').map(plainText));
  /** First names that are surnames, too. */
  const surnames = new Set(lists.entries('surnames').map(plainText));
  const { formsOf } = createPersonWords(lists).knowledge;
  const isCommon = (name: string) => givenNames.has(name) || isOfMany('firstName', name);
  const { isKnown, mayBe, areOfOtherSexes } = firstNamesIn(lists);
  const isOther = isOtherThanTitled(lists);
  const areKindred = kindredNamesIn(lists);
  const knowledge = { isCommon, isKnown };
  const against = [firstName.unlike, firstName.other, lastName.other];

  /** María José and María Carmen, Marie-Claire and Marie-Claude. */
  function areFurtherOthers(a: Texts, b: Texts): boolean {
    // Most have one first name.
    if (a.length === 0 || b.length === 0) return false;
    const [onlyA, onlyB] = [a.filter((name) => !b.includes(name)), b.filter((name) => !a.includes(name))];
    if (onlyA.length === 0 || onlyB.length === 0) return false;
    if ((isInitial(onlyA[0]!) || isInitial(onlyB[0]!)) && someFit(onlyA, onlyB, haveSameInitial)) return false;
    if (someFit(onlyA, onlyB, isSameName)) return false;
    // Sisters share the first half, and Jan-Luc is Jean-Luc.
    const isFirstHalf = onlyA.length < a.length && onlyA[0] === a[0];
    if (!isFirstHalf && onlyA.some(isCommon) && onlyB.some(isCommon)) return true;
    return !someFit(onlyA, onlyB, (name, other) => isMisspelt(name, other, isFirstHalf ? 1 : undefined));
  }

  /** Of two who share their first one. */
  function compareFurther(a: Texts, b: Texts, rarity: number): Finding {
    if (areFurtherOthers(a, b)) return plain(firstName.other);
    // María may be María Pilar or her sister María Luisa.
    const isHalf = (a.length === 0) !== (b.length === 0);
    if (!isHalf) return { level: firstName.same, rarity };
    return { level: firstName.half, rarity, rarityNearby: Math.min(0, rarity - 2) };
  }

  /** A common name is no error of another one, but what no list knows may be an error of it. */
  const isErrorOf = ({ ownName: own }: PersonValues, { ownName, firstName: forms }: PersonValues) =>
    own.some(
      (name, at) =>
        !isCommon(name) &&
        forms.some((form, place) => {
          // Behind the first ones, two names are joined: what they share must not hide how Anil Kumar and Ajay Kumar differ.
          const areJoined = at > 0 && place > 0;
          const isFormal = place >= ownName.length;
          // Amina is Emine in Turkey, but no أمين.
          if (isFormal && haveSameSound(name, form) !== undefined) return false;
          return (
            isMisspeltFirstName(name, form, knowledge, areJoined || isFormal ? 1 : undefined) ||
            haveSameLetters(name, form)
          );
        }),
    );
  /** Nobody can tell whether Alisa is Alina, nor whether there is a Rhomas after all. */
  const mayBeTwo = (name: string, other: string) =>
    (name[0] !== other[0] || (isKnown(name) && isKnown(other))) &&
    !isSameName(name, other) &&
    hasOtherLetter(name, other);
  /** Of two names that may be one with typing errors. */
  function levelOfErrors(names: Texts, others: Texts): Level {
    if (someFit(names, others, areOfOtherSexes)) return firstName.otherSex;
    return mayBeTwo(names[0]!, others[0]!) ? firstName.alike : firstName.misspelt;
  }
  /** Pilar, whom another file knows as María Pilar. */
  const isPart = (a: PersonValues, b: PersonValues) =>
    b.furtherName.length > 0 &&
    [...a.ownName, ...a.furtherName].every((name) => b.firstName.includes(name) || b.furtherName.includes(name));

  /** Leo and Lenny are both short for Leonard, and rather brothers. Mohamad and Muhammad are one. */
  function areTwoShortForms(a: PersonValues, b: PersonValues): boolean {
    const areSpellings = (name: string, other: string) =>
      consonantsOf(name) === consonantsOf(other) && !areOfOtherSexes(name, other);
    return (
      [...a.ownName, ...b.ownName].every((name) => givenNames.has(name)) &&
      !shareText(a.ownName, b.firstName) &&
      !shareText(b.ownName, a.firstName) &&
      !someFit(a.ownName, b.ownName, areSpellings)
    );
  }

  /** Of somebody without a first name, the address anna.berg@… tells it. */
  function calledNamesOf({ ownName, firstName, furtherName, surname, mailboxLetters }: PersonValues): Texts {
    if (ownName.length > 0) return [...firstName, ...furtherName];
    return mailboxLetters
      .flatMap((text) => surname.flatMap((name) => (text.includes(name) ? text.replace(name, '') : [])))
      .filter((name) => givenNames.has(name))
      .flatMap((name) => [name, ...formsOf(name)]);
  }
  /** Whoever has a.berg@… is called so, unless the mailbox is somebody else's. */
  const initialsOf = ({ ownName, surname, mailboxLetters }: PersonValues): Texts =>
    ownName.length > 0
      ? ownName
      : mailboxLetters.filter((text) => surname.some((name) => text.length === name.length + 1 && text.endsWith(name)));
  function haveOtherInitials(a: PersonValues, b: PersonValues): boolean {
    if (a.mailbox.length === 0 || b.mailbox.length === 0 || shareText(a.mailbox, b.mailbox)) return false;
    // Bob may be short for Robert, and Maria Anna's second name.
    if (shareText(a.birthday, b.birthday)) return false;
    const [own, others] = [initialsOf(a), initialsOf(b)];
    return own.length > 0 && others.length > 0 && !someFit(own, others, haveSameInitial);
  }
  /** Herr Berger and Frau Berger */
  const areAddressedOtherwise = (a: PersonValues, b: PersonValues) =>
    a.ownName.length + b.ownName.length === 0 && areFurtherOthers(addressesOf(a), addressesOf(b));
  function compareUnnamed(a: PersonValues, b: PersonValues): Finding | undefined {
    const [names, others] = [calledNamesOf(a), calledNamesOf(b)];
    // Whoever was born on her day and has her mailbox is Maria, although the address is Anna's.
    const areOne = shareText(a.mailbox, b.mailbox) && shareText(a.birthday, b.birthday);
    const areOthers =
      haveOtherInitials(a, b) ||
      (!areOne && names.length > 0 && others.length > 0 && !someFit(names, others, haveSameInitial));
    if (a.ownName.length !== b.ownName.length) {
      const [titled, named] = a.ownName.length === 0 ? [a, b] : [b, a];
      const isChild = isKnownByTitle(titled) && titled.birthday.length === 0 && named.birthday.some(isOfChild);
      return areOthers || isOther(titled, named) || isChild ? plain(firstName.unlike) : undefined;
    }
    return areOthers || areAddressedOtherwise(a, b) ? plain(firstName.other) : undefined;
  }

  function compareInitials(a: PersonValues, b: PersonValues): Finding {
    const [short, other] = isInitial(a.ownName[0]!) ? [a, b] : [b, a];
    if (someFit(a.firstName, b.firstName, haveSameInitial)) {
      // M. José is María José rather than José, and M. Thierry no Manon.
      if (shareText(short.furtherName, other.furtherName)) return { level: firstName.short, rarity: BOTH_NAMES };
      return plain(someFit(short.furtherName, other.ownName, areOfOtherSexes) ? firstName.unlike : firstName.initial);
    }
    // M. Agustina is called by her second name.
    return plain(isPart(a, b) || isPart(b, a) ? firstName.part : firstName.unlike);
  }

  function compareFirst(a: PersonValues, b: PersonValues): Finding | undefined {
    const ownA = a.ownName;
    const ownB = b.ownName;
    if (ownA.length === 0 || ownB.length === 0) return compareUnnamed(a, b);
    if (isInitial(ownA[0]!) || isInitial(ownB[0]!)) return compareInitials(a, b);
    const rarity = rarestShared('firstName', ownA, ownB);
    if (rarity !== undefined) return compareFurther(a.furtherName, b.furtherName, rarity);
    const rarityOfFull = rarestShared('firstName', a.firstName, b.firstName);
    const isLike = rarityOfFull !== undefined || someFit(ownA, ownB, isSameName) || isErrorOf(a, b) || isErrorOf(b, a);
    if (isLike && areFurtherOthers(a.furtherName, b.furtherName)) return plain(firstName.other);
    if (rarityOfFull !== undefined)
      return areTwoShortForms(a, b) ? plain(firstName.unlike) : { level: firstName.short, rarity: rarityOfFull };
    // Their syllables are so short that each letter counts: Wei Wang and Wen Wang are brothers.
    if (isLike && [a, b].every((values) => arePinyin(values.firstName, values.surname))) return plain(firstName.other);
    if (isLike) return plain(levelOfErrors(ownA, ownB));
    if (isPart(a, b) || isPart(b, a)) return plain(firstName.part);
    if (areKindred(a.firstName, b.firstName) && !areFurtherOthers(a.furtherName, b.furtherName))
      return plain(shareText(a.birthday, b.birthday) ? firstName.short : firstName.unlike);
    return plain(ownA.some(isCommon) && ownB.some(isCommon) ? firstName.other : firstName.unlike);
  }

  /** García López may be García, but not Pérez López; nor is Torres Cortés Torres Vázquez, although Cortes is like Torres. */
  function areOtherDoubles(a: Texts, b: Texts): boolean {
    const [own, others] = [without(a, b), without(b, a)];
    const lacksOneOf = (names: Texts, among: Texts) =>
      names.some((name) => !among.some((other) => isMisspelt(name, other)));
    return own.length > 0 && others.length > 0 && lacksOneOf(own, others) && lacksOneOf(others, own);
  }
  const standsIn = (names: Texts, letters: Texts) =>
    someFit(names, letters, (name, text) => name.length > 3 && text.includes(name));
  /** An error makes a rare name: Hansen is none of Jensen. But Mueller is also written Muller, however many are. */
  const isMisspeltSurname = (a: string, b: string) =>
    isMisspelt(a, b) && (Math.min(countOf('surname', a), countOf('surname', b)) <= FEW || isSameName(a, b));

  /** Where a whole name was cut before its last word, José García | López is José | García. */
  const surnamesAmong = (furtherNames: Texts) => furtherNames.filter((name) => !givenNames.has(name));

  function compareLast(a: PersonValues, b: PersonValues): Finding | undefined {
    if (a.surname.length === 0 || b.surname.length === 0) return undefined;
    const areDouble = a.surnames.length > 1 && b.surnames.length > 1;
    if (areDouble && areOtherDoubles(a.surnames, b.surnames)) return plain(lastName.other);
    const rarity =
      rarestShared('surname', a.surname, b.surname) ??
      rarestShared('surname', a.surname, surnamesAmong(b.furtherName)) ??
      rarestShared('surname', surnamesAmong(a.furtherName), b.surname);
    if (rarity !== undefined) return { level: lastName.same, rarity };
    if (someFit(a.surname, b.surname, isMisspeltSurname)) return plain(lastName.misspelt);
    const isInEmail = standsIn(a.surname, b.mailboxLetters) || standsIn(b.surname, a.mailboxLetters);
    return plain(isInEmail ? lastName.inEmail : lastName.other);
  }

  /** A first name of one record and a surname of the other that may be one name in the wrong column. */
  function compareAcross(a: PersonValues, b: PersonValues, levels: { same: Level; misspelt: Level }) {
    const first = a.ownName;
    const last = b.surname;
    if (shareText(first, last)) {
      const shared = first.filter((name) => last.includes(name));
      const rarities = shared.map((name) => Math.min(rarityOf('firstName', name), rarityOf('surname', name)));
      const rarity = Math.max(...rarities);
      if (levels.same !== firstName.same) return { level: levels.same, rarity };
      // María Carmen as a surname is "mariacarmen", "maria" and "carmen".
      if (last.some((name) => last.includes(name + shared[0]))) return plain(firstName.part);
      const further = last.filter((name) => last.includes(shared[0] + name));
      const finding = compareFurther(a.furtherName, further, rarity);
      return finding.level === firstName.other ? undefined : finding;
    }
    if (isInitial(first[0]!) !== isInitial(last[0]!))
      return someFit(first, last, haveSameInitial) ? plain(firstName.initial) : undefined;
    const isShort = () =>
      shareText(a.firstName, last) || someFit(first, last, (name, other) => formsOf(other).includes(name));
    if (levels.same === firstName.same && isShort()) return plain(firstName.short);
    const areCommon = first.some(isCommon) && last.some(isCommon);
    return !areCommon && someFit(first, last, isMisspelt) ? plain(levels.misspelt) : undefined;
  }

  /** Nothing is found where one of them lacks the name; undefined where both have one, and they are two. */
  function findAcross(a: PersonValues, b: PersonValues, levels: { same: Level; misspelt: Level }) {
    if (a.ownName.length === 0 || b.surname.length === 0) return [];
    const finding = compareAcross(a, b, levels);
    return finding && [finding];
  }

  const isOnlyFirstName = (name: string) => givenNames.has(name) && !surnames.has(name);
  /** Frau Martin isn't Martin Schulze, but may be Martin Helga. Sir Robert is Robert Schulze, and Mr. John may be John Smith. */
  function compareTitled(titled: PersonValues, { ownName, surname }: PersonValues): 'one' | 'unsure' | 'other' {
    if (ownName.length === 0 || surname.length === 0) return 'one';
    const isOfTitle = (name: string) => addressesOf(titled).every((address) => mayBe(name, address));
    const firstNames = titled.surname.filter((name) => givenNames.has(name));
    // Herr Weber isn't Weber Helga.
    if (firstNames.length === 0) return surname.some((name) => !isKnown(name) || isOfTitle(name)) ? 'one' : 'other';
    // Thomas Ruth may be a man, but Frau Thomas can only be Ruth.
    const isInPlace = ownName.some(isOfTitle);
    const isFirstName = (name: string) => (isInPlace ? isOnlyFirstName(name) : givenNames.has(name)) && isOfTitle(name);
    if (firstNames.some(isOnlyFirstName) || surname.some(isFirstName)) return 'one';
    return shareText(firstNames, ownName) && firstNames.some(isOfTitle) ? 'unsure' : 'other';
  }

  /** One of them may be misspelt more than once, or in the other column. */
  const mayHaveOneSurname = (a: PersonValues, b: PersonValues) =>
    a.surname.length === 0 ||
    b.surname.length === 0 ||
    [...a.surname, ...b.surname].some(isOnlyFirstName) ||
    someFit(
      a.surname,
      b.surname,
      (name, other) =>
        consonantsOf(name) === consonantsOf(other) ||
        isWithinErrors(name, other, Math.floor(Math.min(name.length, other.length) / 2)),
    );

  function compareSwapped(a: PersonValues, b: PersonValues): Finding[] | undefined {
    const titled = isKnownByTitle(a) ? compareTitled(a, b) : isKnownByTitle(b) ? compareTitled(b, a) : 'one';
    if (titled === 'other') return undefined;
    const isFirstInPlace = a.ownName.some(isCommon) || !b.ownName.some(isCommon);
    const named = isFirstInPlace ? a : b;
    const swapped = isFirstInPlace ? b : a;
    const first = findAcross(named, swapped, firstName);
    const last = first && findAcross(swapped, named, lastName);
    if (!last) return undefined;
    const findings = [...first, ...last];
    if (findings.length === 0 && shareContact(a, b) && !mayHaveOneSurname(a, b)) return undefined;
    if (titled === 'unsure') return findings.map(({ rarity }) => ({ level: firstName.alike, rarity }));
    // Dr. Berger isn't Werner Beck.
    const isOnlyLike = findings.length === 1 && findings[0]!.level === firstName.misspelt;
    return isOnlyLike && a.surname.length > 0 && b.surname.length > 0 ? undefined : findings;
  }

  /** Both names came in one field, and nobody can tell which is which. */
  function compareWhole(a: PersonValues, b: PersonValues): Finding[] | undefined {
    const rarity = rarestShared('fullName', a.fullName, b.fullName);
    if (rarity !== undefined)
      return [
        { level: firstName.same, rarity: rarity / 2 },
        { level: lastName.same, rarity: rarity / 2 },
      ];
    const rules = { distinctWords: givenNames };
    return someFit(a.fullName, b.fullName, (name, other) => areTextsSimilar(name, other, rules))
      ? [{ level: firstName.same, rarity: 2 }, plain(lastName.misspelt)]
      : undefined;
  }

  /** Torfer Wenke is no Hugo Torfer: of two whole names, each has a word that the other lacks. */
  function areOthers(a: PersonValues, b: PersonValues): boolean {
    const [own, others] = [longWordsOf(a), longWordsOf(b)];
    const areAlike = (word: string, other: string) =>
      isMisspelt(word, other) || word.slice(0, 3) === other.slice(0, 3) || shareText(formsOf(word), formsOf(other));
    const lacksOne = (words: Texts, among: Texts) => words.some((word) => !someFit([word], among, areAlike));
    return Math.min(own.length, others.length) > 1 && lacksOne(own, others) && lacksOne(others, own);
  }

  /** Where the surname stands first, a whole household seems to share its first name: Walter Sonja and Walter Mark. */
  function shareSurnameInFront(a: PersonValues, b: PersonValues): boolean {
    const lastNames = [...a.surname, ...b.surname];
    return a.ownName.some((name) => {
      if (!b.ownName.includes(name)) return false;
      if (surnames.has(name))
        return lastNames.some(isOnlyFirstName) || lastNames.every((other) => givenNames.has(other));
      const isFirstName = givenNames.has(name) || countOf('surname', name) < countOf('firstName', name);
      return !isFirstName || lastNames.every(isOnlyFirstName) || (!givenNames.has(name) && areColumnsSwapped());
    });
  }
  /** In nearly all that has been imported, as where a file was read wrongly. */
  function areColumnsSwapped(): boolean {
    const count = (column: 'firstName' | 'surname') =>
      NO_SURNAMES.reduce((sum, name) => sum + countOf(column, name), 0);
    const found = count('surname');
    return found >= FEW && found > FEW * count('firstName');
  }

  const isRather = (name: string, column: 'firstName' | 'surname', other: 'firstName' | 'surname') =>
    countOf(column, name) > countOf(other, name);
  /** Where two files have Berger | Anna, neither name is as rare as it is in that column. */
  function asRareAsMeant(findings: Finding[], a: PersonValues, b: PersonValues): Finding[] {
    const [first, last] = findings;
    if (!first?.rarity || last?.level !== lastName.same) return findings;
    const name = a.surname.find((text) => givenNames.has(text) && b.surname.includes(text));
    if (name === undefined || !isRather(name, 'firstName', 'surname')) return findings;
    const surname = a.ownName.find((text) => b.ownName.includes(text));
    if (surname === undefined || !isRather(surname, 'surname', 'firstName')) return findings;
    return [
      { ...first, rarity: Math.min(first.rarity, rarityOf('surname', surname)) },
      { ...last, rarity: Math.min(last.rarity, rarityOf('firstName', name)) },
    ];
  }

  return (a, b) => {
    const lacksFirst = a.ownName.length === 0 || b.ownName.length === 0;
    // Sra. Ortiz Moreno has two surnames, and no first name among them.
    const isWhole = lacksFirst && ![a, b].some(isKnownByTitle);
    if (isWhole || areReordered(a, b)) {
      if (isWhole && areOthers(a, b)) return [plain(firstName.other)];
      const whole = compareWhole(a, b);
      if (whole) return whole;
    }
    let first = compareFirst(a, b);
    // Nearly all others are told apart by their first names.
    if (first?.level === firstName.other && !shareText(a.ownName, b.surname) && !shareText(b.ownName, a.surname))
      return [first];
    const last = compareLast(a, b);
    const isSameFirst = first?.level === firstName.same || first?.level === firstName.half;
    const isOtherLast = last?.level === lastName.other || last?.level === lastName.inEmail;
    if (isSameFirst && isOtherLast && shareSurnameInFront(a, b)) first = plain(firstName.unlike);
    const straight = [first, last].filter((finding) => finding !== undefined);
    const differs = straight.some(({ level }) => against.includes(level));
    return straight.length > 0 && !differs ? asRareAsMeant(straight, a, b) : (compareSwapped(a, b) ?? straight);
  };
}

const shareContact = (a: PersonValues, b: PersonValues) =>
  shareText(a.mailbox, b.mailbox) || shareText(a.phoneNumber, b.phoneNumber);

/** Each takes one away: of Vázquez Vázquez, Vázquez Navarro leaves one. */
function without(names: Texts, others: Texts): Texts {
  const left = [...others];
  return names.filter((name) => {
    const at = left.indexOf(name);
    if (at >= 0) left.splice(at, 1);
    return at < 0;
  });
}

const longWordsOf = ({ latinName }: PersonValues) =>
  latinName.flatMap((name) => name.split(' ')).filter((word) => word.length > 2);

const sortedWords = (name: string) => name.split(' ').toSorted().join(' ');
/** Lundmark Trine Signe: nobody can tell that Trine is no surname, until another file has Trine Signe Lundmark. */
function areReordered(a: PersonValues, b: PersonValues): boolean {
  // Mostly the rest tells, and whole names lie elsewhere in memory.
  const mayBe = shareText(a.ownName, b.ownName)
    ? !shareText(a.surname, b.surname)
    : shareText(a.ownName, b.surname) || shareText(a.ownName, b.furtherName);
  if (!mayBe) return false;
  const [name = '', other = ''] = [a.latinName[0], b.latinName[0]];
  return (
    name.length === other.length && name !== other && /. .* ./.test(name) && sortedWords(name) === sortedWords(other)
  );
}

/** Each is common somewhere, and hardly anybody's surname. */
const NO_SURNAMES = [
  ...['anna', 'julia', 'laura', 'sarah', 'lisa', 'elena', 'sabine', 'susanne', 'nicole', 'stephanie', 'wolfgang'],
  ...['jennifer', 'jessica', 'emily', 'nathalie', 'isabelle', 'giulia', 'katarzyna', 'agnieszka', 'mehmet', 'fatma'],
];

/** An initial with a second name is rarer than either. */
const BOTH_NAMES = 2;

/** So many bear a name that is a typing error of another one. */
const FEW = 8;

/** nleaEor: all letters of Eleanor, but for one at most. Adrian and Adriana are two names. */
function haveSameLetters(a: string, b: string): boolean {
  const [shorter, longer] = a.length <= b.length ? [a, b] : [b, a];
  if (shorter.length < 5 || longer.length > shorter.length + 1 || longer.startsWith(shorter)) return false;
  let rest = longer;
  for (const letter of shorter) rest = rest.replace(letter, '');
  return rest.length === longer.length - shorter.length;
}
