import { getOrMake } from '../get-or-make.ts';
import { addressComparison, addressResolvers, areStreetsKnown, areStreetsLike } from './addresses.ts';
import { isSameList } from './content-order.ts';
import { areOfOneGeneration, compareDates, isOnlyYear } from './dates.ts';
import { type Comparison, type Finding, type Level, type Levels, plain } from './evidence.ts';
import { ANYBODY, firstNamesIn } from './first-names.ts';
import { peopleAtFirstSight } from './first-sight.ts';
import { isInitial } from './letters/other-scripts.ts';
import { isWithinErrors } from './letters/typing-errors.ts';
import type { PersonFields, PersonValues } from './person-fields.ts';
import { isKnownByTitle, isOtherThanTitled, nameComparison } from './person-names.ts';
import type { Rarity } from './rarity.ts';
import type { ReferenceLists } from './reference-lists.ts';
import { withoutShortTitle } from './short-titles.ts';
import { shareText, someFit, type Texts } from './texts.ts';
import { createPersonWords } from './transformers/name-words.ts';

const userOf = (address: string) => address.slice(0, address.lastIndexOf('@'));
const hostOf = (address: string) => address.slice(address.lastIndexOf('@') + 1);
const digitsOf = (text: string) => text.replace(/\D+/g, '');
const lettersOf = (text: string) => text.replace(/[^\p{L}]+/gu, '');
/** They are called alike, and are no errors of each other. */
const provider = /^(?:e|g|y|hot|fast)?mail\.com$/;
/** Of gmx.de and web.de, less than half of the name is the same: they are two. */
function isMisspeltHost(a: string, b: string): boolean {
  const [name, other] = [a.replace(/\.[^.]*$/, ''), b.replace(/\.[^.]*$/, '')];
  const isLike =
    isWithinErrors(a, b, 3) && isWithinErrors(name, other, Math.floor(Math.min(name.length, other.length) / 2));
  return isLike && !(provider.test(a) && provider.test(b));
}

/** Of sylvie.berg and szilvia.berg, nothing but their names is alike. */
const isNamedAfter = ({ mailboxLetters, ownName, surname }: PersonValues) =>
  someFit(ownName, surname, (first, last) =>
    mailboxLetters.some((text) => text === first + last || text === last + first),
  );
/** Each has his own surname in his mailbox: t.kaiser and t.braun. */
const areOfOtherSurnames = (a: PersonValues, b: PersonValues) =>
  [a, b].every(({ surname, mailboxLetters }) => someFit(surname, mailboxLetters, (name, text) => text.includes(name)));
const haveOwnMailboxes = (a: PersonValues, b: PersonValues) =>
  !shareText(a.mailboxLetters, b.mailboxLetters) && isNamedAfter(a) && isNamedAfter(b);

const areInOtherStreets = (a: PersonValues, b: PersonValues) => areStreetsKnown(a, b) && !areStreetsLike(a, b);

/** Named after one of them, and not after the family. */
const shareOwnMailbox = (a: PersonValues, b: PersonValues) =>
  shareText(a.mailbox, b.mailbox) &&
  someFit(
    [...a.ownName, ...b.ownName],
    [...a.mailboxLetters, ...b.mailboxLetters],
    (name, text) => !isInitial(name) && text.includes(name),
  );

/** Misspelt, or of the same user at another provider; with other digits it is another's. */
function isNearMailbox(a: string, b: string): boolean {
  const [host, otherHost] = [hostOf(a), hostOf(b)];
  let [user, other] = [userOf(a), userOf(b)];
  // Its users' dots are gone by now, but not where its name is misspelt.
  if (host === 'gmail.com' || otherHost === 'gmail.com')
    [user, other] = [user.replaceAll('.', ''), other.replaceAll('.', '')];
  if (digitsOf(user) !== digitsOf(other)) return false;
  // Namesakes are anna.berger and anna_berger, or have one name at two providers.
  const isOnlyName = digitsOf(user) === '' && lettersOf(user) === lettersOf(other);
  if (isOnlyName) return user === other && isMisspeltHost(host, otherHost);
  // Of a short name, each letter tells.
  const letters = Math.min(user.length, other.length) - digitsOf(user).length;
  return user === other || (isWithinErrors(a, b, 3) && isWithinErrors(user, other, Math.floor(letters / 3)));
}

export function peopleComparison(
  levels: Levels<PersonFields>,
  lists: ReferenceLists,
  rarity: Rarity<PersonValues>,
): Comparison<PersonValues> {
  const { firstName, lastName, birth, email, phone, address, together } = levels;
  const compareNamed = nameComparison(levels, lists, rarity);
  const firstSight = peopleAtFirstSight(lists);
  const named = withoutShortTitle(firstSight.countInitials, createPersonWords(lists).knowledge.formsOf);
  const compareNames = (a: PersonValues, b: PersonValues) => compareNamed(named(a, b), named(b, a));
  const compareAddresses = addressComparison(address, rarity);
  const { rarestShared, isCommon: isCommonValue } = rarity;

  const births = Object.values(birth);
  const telling = (resolver: 'birthday' | 'mailbox' | 'phoneNumber', texts: Texts): Texts => {
    // Nearly all are: each comparison asks.
    for (const text of texts) {
      if (isCommonValue(resolver, text)) return texts.filter((other) => !isCommonValue(resolver, other));
    }
    return texts;
  };
  const birthdaysOf = ({ birthday, strangeBirthday }: PersonValues) =>
    birthday.length > 0 ? telling('birthday', birthday) : strangeBirthday;
  /** Without days that there never were: two of them are fillers. */
  const realBirthdaysOf = (values: PersonValues) =>
    values.birthday.length > 0 ? birthdaysOf(values) : values.strangeBirthday.filter(isOnlyYear);

  function compareBirths(a: PersonValues, b: PersonValues): Finding | undefined {
    const read = a.birthday.length > 0 || b.birthday.length > 0 ? birthdaysOf : realBirthdaysOf;
    const dates = read(a);
    const others = read(b);
    const level = compareDates(dates, others);
    return level && { level: birth[level], rarity: level === 'same' ? rarestShared('birthday', dates, others)! : 0 };
  }

  function compareMailboxes(a: PersonValues, b: PersonValues): Finding | undefined {
    const own = telling('mailbox', a.mailbox);
    const other = telling('mailbox', b.mailbox);
    if (own.length === 0 || other.length === 0) return undefined;
    const shared = rarestShared('mailbox', own, other);
    if (shared !== undefined) return { level: email.same, rarity: shared };
    return plain(someFit(own, other, isNearMailbox) && !haveOwnMailboxes(a, b) ? email.near : email.other);
  }
  function comparePhones(a: PersonValues, b: PersonValues): Finding | undefined {
    const own = telling('phoneNumber', a.phoneNumber);
    const other = telling('phoneNumber', b.phoneNumber);
    if (own.length === 0 || other.length === 0) return undefined;
    const shared = rarestShared('phoneNumber', own, other);
    return shared === undefined ? plain(phone.other) : { level: phone.same, rarity: shared };
  }

  /** A house of that number stands in many cities. */
  const compareHomes = (a: PersonValues, b: PersonValues) => {
    const home = compareAddresses(a, b);
    return home?.level === address.elsewhere ? plain(address.other) : home;
  };
  const compareDetails = (a: PersonValues, b: PersonValues): Finding[] =>
    [compareBirths(a, b), compareMailboxes(a, b), comparePhones(a, b), compareHomes(a, b)].filter(
      (finding) => finding !== undefined,
    );

  const isKnownAtMany = (values: PersonValues) =>
    Math.max(...(['city', 'door'] as const).map((id) => rarity.countOfRegular(id, values, 'phoneNumber'))) > HOMES;

  const others = [email.other, phone.other, address.other];
  const contacts = [email, phone, address].flatMap((levels) => Object.values(levels));
  /** People move and have several addresses: what differs counts once, and only where nothing else is shared. */
  function compareContacts(details: readonly Level[], areOfRegular: () => boolean): Level | undefined {
    if (!details.some((level) => others.includes(level))) return undefined;
    const agreeing = details.filter((level) => contacts.includes(level) && !others.includes(level));
    if (agreeing.every((level) => level === address.place || level === address.nearPlace))
      return together.contactDiffers;
    // Mother and daughter may share a name and a landline, but they haven't sent gifts to a dozen places.
    const isOnlyPhone = agreeing.includes(phone.same) && agreeing.length === 1 && !areOfRegular();
    return isOnlyPhone ? together.onlyPhone : undefined;
  }

  /** Students in one house share first names: it takes more to tell that one of them has married. */
  const isHomeOfMany = ({ street: [street], door: [door] }: PersonValues) =>
    rarity.countWithBoth('street', street!, 'door', door!) > HOUSEHOLD;

  const isBare = (values: PersonValues) =>
    !values.strangeBirthday.some(isOnlyYear) &&
    [values.mailbox, values.phoneNumber, values.street, values.postalCode, values.city].every(
      (texts) => texts.length === 0,
    );

  /** Where one lacks a first or last name: nobody else is known to have the other one in that place. */
  function isOnlyOneThere(a: PersonValues, b: PersonValues, { level }: Finding): boolean {
    const resolver = level === lastName.same ? 'surname' : level === firstName.same ? 'firstName' : undefined;
    const part = shareText(a.postalCode, b.postalCode) ? 'postalCode' : 'city';
    // The only name that is known may stand in the other column.
    const other = resolver === 'surname' ? 'firstName' : 'surname';
    const name =
      resolver &&
      (a[resolver].find((text) => b[resolver].includes(text) || b[other].includes(text)) ??
        a[other].find((text) => b[resolver].includes(text)));
    const place = a[part].find((text) => b[part].includes(text));
    if (name === undefined || place === undefined) return false;
    if (Math.max(rarity.countOf(resolver!, name), rarity.countOf(part, place)) > LOOKED_THROUGH) return false;
    return rarity.countWithBoth(resolver!, name, part, place) <= 2;
  }

  /** Records that belong together may still be apart, but have one year of birth. */
  const countNamesakes = (name: string) =>
    rarity.countOf('fullName', name) > FEW_NAMESAKES ? rarity.countKinds('fullName', name, yearOfBirth) - 1 : 0;

  /**
   * Names go together: few people are called Nikos, but many of those with a Greek surname. Where several are known by
   * both, the whole name is not as rare as its parts make it.
   */
  function asRareAsTogether(names: Finding[], a: PersonValues, b: PersonValues): Finding[] {
    const [first, last] = names;
    if (!first?.rarity || last?.level !== lastName.same) return names;
    const name = a.fullName.find((text) => b.fullName.includes(text));
    const others = name === undefined ? 0 : countNamesakes(name);
    if (others < FEW_NAMESAKES) return names;
    const excess = first.rarity + last.rarity - rarity.rarityAmong(others / CHANCE);
    return excess > 0 ? [{ ...first, rarity: first.rarity - excess }, last] : names;
  }

  const identifying = new Map<Level, 'birthday' | 'mailbox' | 'phoneNumber'>([
    [birth.same, 'birthday'],
    [email.same, 'mailbox'],
    [phone.same, 'phoneNumber'],
  ]);
  /** That dozens of records with one number have one name, too, is no chance, however common the name is. */
  function asRareAsRepeated(finding: Finding, a: PersonValues, b: PersonValues): Finding {
    const resolver = identifying.get(finding.level);
    if (!resolver || !rarity.areOfRegular(resolver, a, b, 'fullName')) return finding;
    return { ...finding, rarity: finding.rarity + REPEATED };
  }

  const hasCommonSurname = ({ surname }: PersonValues) => surname.some((name) => isCommonValue('surname', name));
  /** In Spain, most women of a family may be M. */
  function hasCommonInitial({ ownName: [name = ''] }: PersonValues): boolean {
    if (!isInitial(name)) return false;
    const counts = [...LETTERS].map((letter) => rarity.countOf('firstName', letter));
    const all = counts.reduce((sum, count) => sum + count, 0);
    return rarity.countOf('firstName', name) > COMMON_INITIAL * Math.max(all, FEW_INITIALS);
  }
  const { mayBe } = firstNamesIn(lists);
  /** Herr Krause may be Gabriele, who is a man in Italy, and Mme Lefebvre M. Lefebvre. */
  const mayBeOfOtherSex = ({ ownName }: PersonValues) =>
    ownName.some((name) => isInitial(name) || (mayBe(name, 'sir') && mayBe(name, 'madam')));
  const isUnsureTitleOf = (titled: PersonValues, named: PersonValues, isOtherMailbox: boolean) =>
    isTitleOf(titled, named) &&
    !shareOwnMailbox(titled, named) &&
    (isOtherMailbox || mayBeOfOtherSex(named) || !shareText(firstSurnameOf(titled), firstSurnameOf(named)));
  /** Where most are M., it stands for Monsieur. */
  const isOtherTitle = (names: readonly Finding[], a: PersonValues, b: PersonValues) =>
    names.length === 1 && ((isTitleOf(a, b) && hasCommonInitial(b)) || (isTitleOf(b, a) && hasCommonInitial(a)));
  /**
   * Frau Schmidt and Frau Klein share all that their office has, even praxis.klein@… One who has married has the day on which
   * she was born, or a mailbox that is named after her.
   */
  function areOnlyColleagues(names: readonly Finding[], a: PersonValues, b: PersonValues): boolean {
    const isBySurname = a.ownName.length + b.ownName.length === 0 || isKnownByTitle(a) || isKnownByTitle(b);
    const areOthers =
      names.length === 1 && (names[0]!.level === lastName.other || names[0]!.level === lastName.inEmail);
    if (!areOthers || !isBySurname || shareOwnMailbox(a, b)) return false;
    return ![birth.same, birth.near].some((level) => level === compareBirths(a, b)?.level);
  }
  const unsureNames = [
    firstName.initial,
    firstName.misspelt,
    firstName.alike,
    firstName.otherSex,
    lastName.misspelt,
    lastName.other,
  ];
  const compare = (a: PersonValues, b: PersonValues) => compareAll(named(a, b), named(b, a));
  function compareAll(a: PersonValues, b: PersonValues): Finding[] {
    const names = asRareAsTogether(compareNamed(a, b), a, b);
    const areOthers = names[0]?.level === firstName.unlike && names[1]?.level === lastName.other;
    if (names[0]?.level === firstName.other || areOthers || areOnlyColleagues(names, a, b) || isOtherTitle(names, a, b))
      return [];
    // Tens of thousands are kept while all are judged, and a list that has grown takes twice the memory.
    const found = names.concat(compareDetails(a, b).map((finding) => asRareAsRepeated(finding, a, b)));
    const ofAll: Finding[] = [];
    const levels: Level[] = [];
    // What a rule that is switched off is about excuses nothing either.
    for (const { level } of found) if (level.counts) levels.push(level);
    const areAllCounted = levels.length === found.length;
    const has = (level: Level) => levels.includes(level);
    const say = (level: Level) => ofAll.push(plain(level));
    const isOneDate = has(birth.same) || has(birth.near);
    const isOtherDate = has(birth.other) || has(birth.apart);
    const isOneHome = has(address.same);
    const isOneContact = has(email.same) || has(email.near) || has(phone.same);
    const haveOwnContacts = !isOneContact && (has(email.other) || has(phone.other));

    const contact = compareContacts(levels, () => has(firstName.same) && (isKnownAtMany(a) || isKnownAtMany(b)));
    if (contact) say(contact);
    // Of a list of addresses nothing else is known. Whoever has one is the one, and where several do, they are rivals.
    if (has(email.same) && (isNameless(a) || isNameless(b))) say(together.onlyMailbox);
    if (names.length === 1 && !isOtherDate) {
      if (has(address.place) && isOnlyOneThere(a, b, names[0]!)) say(together.onlyOneThere);
      // Frau Berger is the woman of that name there, and Dr. Berger whoever has it. Where two do, they are rivals.
      const isTitled = isTitleOf(a, b) || isTitleOf(b, a);
      const isOnlyReached = found.length === 2 && has(phone.same);
      const isAtHome = isOnlyReached || (isOneHome && !isHomeOfMany(a));
      if (has(lastName.same) && isTitled && isAtHome) say(together.titleAtHome);
    }
    // K. Berger is whoever of the house is called so, too, if nothing else is known.
    const isOnlyInitial = found.length === 3 && has(firstName.initial) && has(lastName.same) && isOneHome;
    if (isOnlyInitial && ![a, b].some((one) => hasCommonSurname(one) || hasCommonInitial(one) || isHomeOfMany(one)))
      say(together.initialAtHome);
    // Sonja may have a sister Ronja, with whom she shares a surname, a home and a number, and Sabine a daughter Lena Sabine.
    const isOther = has(firstName.alike) || (has(firstName.part) && areCalledOtherwise(a, b));
    if (isOther && !isOneDate && !shareOwnMailbox(a, b)) say(together.onlyFamily);
    // Two patients of one name and house have each their own date, number and mailbox.
    const arePatients = haveOwnContacts && has(birth.close);
    // The streets of two customers only share a house number.
    const areCustomers = !isOneContact && !isOneDate && has(address.like) && areInOtherStreets(a, b);
    // Colleagues and neighbours of one first name have each a number or a mailbox of their own, or one with their surname.
    const hasMarried = isOneContact && names.length > 1 && !areOfOtherSurnames(a, b);
    const areColleagues = has(lastName.other) && !isOneDate && !hasMarried;
    // René may have a sister Renée at home, and Lisa a sister Elizabeth.
    const haveOtherContacts = has(email.other) && has(phone.other);
    const areSiblings = has(firstName.misspelt) && isOneHome && !isOneDate && haveOtherContacts;
    // Mrs. James may be Kelly, whose names are in each other's columns, or James Kelly somebody else.
    const isByTitle = names.length === 1 && (isKnownByTitle(a) || isKnownByTitle(b));
    const mayBeSwapped = isByTitle && has(firstName.same) && (isOneContact || isOneHome);
    // Herr Krause may be the father of Thomas, who has a mailbox of his own.
    const isUnsureTitle =
      isByTitle && !isOneDate && (isUnsureTitleOf(a, b, has(email.other)) || isUnsureTitleOf(b, a, has(email.other)));
    // Of Mrs. Butcher and Alice Gordon, nothing but a date and a town may be the same.
    const isOnlyDate = names.length === 1 && has(lastName.other) && !isOneContact && !isOneHome;
    if (arePatients || areCustomers || areColleagues || areSiblings || mayBeSwapped || isUnsureTitle || isOnlyDate)
      say(together.onlyHome);
    const areSisters = has(firstName.short) && isOneHome && !isOneDate;
    if (haveOwnContacts && (areCustomers || areSisters)) say(together.contactDiffers);
    // Among many people, strangers share date and place.
    if (names.length === 0 && !isOneContact) say(together.noName);
    if (isOneHome && (has(lastName.other) || has(birth.other)) && (isHomeOfMany(a) || isHomeOfMany(b)))
      say(has(lastName.other) ? together.manyAtHome : together.ageAmongMany);
    // Karl, Klara and their father Kurt are all K., each with his own date.
    if (has(firstName.initial) && has(birth.close) && !isOneContact) say(together.ageAmongMany);
    // Registers hold names and dates, and nothing else could speak against an error in them.
    const isOfRegister = names.length === 2 && isOneDate && areAllCounted && isBare(a) && isBare(b);
    if (isOfRegister && !unsureNames.some(has)) say(together.onlyNameAndBirth);
    return ofAll.length > 0 ? found.concat(ofAll) : found;
  }

  /** Each once, and how many there are of them all: of dozens of records, most say the same. */
  const birthdaysOfAll = (records: readonly PersonValues[]) => {
    const dates: string[] = [];
    let count = 0;
    for (const values of records) {
      for (const date of realBirthdaysOf(values)) {
        if (!dates.includes(date)) dates.push(date);
        count++;
      }
    }
    return { dates, count };
  };
  const closestBirths = (a: readonly PersonValues[], b: readonly PersonValues[]) =>
    compareDates(birthdaysOfAll(a).dates, birthdaysOfAll(b).dates);
  function areOfOtherDays(a: readonly PersonValues[], b: readonly PersonValues[]): boolean {
    const own = birthdaysOfAll(a);
    const others = birthdaysOfAll(b);
    const level = compareDates(own.dates, others.dates);
    if (level === undefined || level === 'same' || level === 'apart') return level === 'apart';
    const all = [...own.dates, ...others.dates];
    // One of two dates may be an error, whatever it is; of three, two have something in common.
    const areOther = level === 'other' ? own.count + others.count > 2 || haveOtherNames(a, b) : !areOfOneDay(all);
    return areOther && !(areOfOneGeneration(all) && haveOneNameAndHome(a, b));
  }
  /** Nobody gives two children one name, and fathers are older: whatever their dates are, the two are one. */
  const haveOneNameAndHome = (a: readonly PersonValues[], b: readonly PersonValues[]) =>
    a.some((one) => b.some((other) => haveOneName(one, other) && haveOneHome(one, other)));
  /** María may be a sister of María Isabel. */
  const haveOneName = (a: PersonValues, b: PersonValues) =>
    shareText(a.fullName, b.fullName) && compareNames(a, b).some(({ level }) => level === firstName.same);
  /** Some countries have a postal code for each few houses. */
  function haveOneHome(a: PersonValues, b: PersonValues): boolean {
    const level = compareAddresses(a, b)?.level;
    if (level === address.same) return !isHomeOfMany(a) && !isHomeOfMany(b);
    const code = level === address.place && a.postalCode.find((text) => b.postalCode.includes(text));
    return typeof code === 'string' && rarity.countWithBoth('postalCode', code, 'postalCode', code) <= HOUSEHOLD;
  }

  const firstNames = Object.values(firstName);
  const undecided = [firstName.initial, firstName.half, firstName.otherSex];
  const fittingNames = firstNames.filter((level) => level !== firstName.other && level !== firstName.unlike);
  /** Several records may tell together what no two of them tell. */
  function haveOtherNames(a: readonly PersonValues[], b: readonly PersonValues[]): boolean {
    let fitting = 0;
    let others = 0;
    let isUnlike = false;
    let left = a.length * b.length;
    const kindsOfB = kindsOf(b);
    for (const { values: one, times } of kindsOf(a)) {
      // Looked up once: where different people were submitted together, there are thousands of pairs.
      let withOwnName: Texts[] | undefined;
      // Somebody who is called by his second name: one of the records has both.
      const isInOne = (other: PersonValues) => {
        withOwnName ??= [...a, ...b]
          .map(({ ownName, furtherName }) => [...ownName, ...furtherName])
          .filter((names) => shareText(one.ownName, names));
        return withOwnName.some((names) => shareText(other.ownName, names));
      };
      for (const { values: other, times: otherTimes } of kindsOfB) {
        const pairs = times * otherTimes;
        const level = compareNames(one, other).find((finding) => firstNames.includes(finding.level))?.level;
        const differs = level === firstName.other || level === firstName.unlike;
        if (differs && one.ownName[0] !== other.ownName[0] && isInOne(other)) fitting += pairs;
        else if (level === firstName.other) others += pairs;
        else if (level === firstName.unlike) isUnlike = true;
        else if (level !== undefined && !undecided.includes(level)) fitting += pairs;
        left -= pairs;
        // Whatever the others are called, it's decided.
        if (fitting > 0 && others + left <= fitting / 3) return false;
        if (others > (fitting + left) / 3) return true;
      }
    }
    return others > fitting / 3 || (isUnlike && fitting === 0);
  }

  return {
    compare,
    firstSight,
    isSearchedOtherwise: isOtherThanTitled(lists),
    compareDetails,
    keyResolvers: ['phoneNumber', 'fullName', 'birthday', 'door'],
    strongKeysOf: ({ mailbox }) => mailbox.map(userOf),
    weakKeysOf(values) {
      // With a street, the house and its postal code are a key already.
      const places = values.street.length > 0 ? values.city : [...values.city, ...values.postalCode];
      const years = [...values.birthday, ...values.strangeBirthday].map((date) => date.slice(0, 4));
      const names = [...values.surname, ...values.ownName];
      return names.flatMap((name) => [
        ...years.map((year) => `${year} ${name}`),
        ...places.map((place) => `${place} ${name.slice(0, 3)}`),
      ]);
    },
    orderResolvers: ['surname', 'ownName', 'birthday'],
    markResolvers: ['firstName', 'furtherName', 'surname', 'birthday', 'strangeBirthday', 'generation'],
    tellingResolvers: ['birthday', 'strangeBirthday', 'generation'],
    sharedResolvers: ['birthday', 'strangeBirthday', 'mailbox', 'mailboxLetters', 'phoneNumber'],
    identifyingResolvers: ['birthday', 'mailbox', 'phoneNumber'],
    nameResolvers: ['ownName', 'surname'],
    homeResolvers: addressResolvers,
    namesAtHome: ({ door, ownName, surname }) =>
      door.flatMap((home) => ownName.flatMap((first) => surname.map((last) => `${home} ${first} ${last}`))),
    vague: [firstName.same, firstName.short, firstName.initial, lastName.same, address.place, birth.close],
    doubtful: [birth.other, birth.apart, firstName.otherSex, together.onlyFamily, together.onlyHome],
    exclude: (a, b) => areOfOtherGenerations(a, b) || areOfOtherDays(a, b),
    against(a, b, findings) {
      // Of two records, what was found between them tells it.
      const isFound = a.length + b.length === 2 && findings.some(({ level }) => fittingNames.includes(level));
      if (!isFound && haveOtherNames(a, b)) return Number.POSITIVE_INFINITY;
      // The two records themselves may lack the dates that their entities know.
      const level = findings.some((finding) => births.includes(finding.level)) ? undefined : closestBirths(a, b);
      return level === undefined ? 0 : Math.max(0, -birth[level].weights[0]);
    },
  };
}

/** All that first names are compared by. */
const comparedOfNames = [
  'ownName',
  'firstName',
  'furtherName',
  'surname',
  'surnames',
  'fullName',
  'latinName',
  'birthday',
  'mailbox',
  'mailboxLetters',
] as const;
interface Kind {
  readonly values: PersonValues;
  times: number;
}
const kindsOfMany = new WeakMap<readonly PersonValues[], readonly Kind[]>();
/** One of each, with how many there are: dozens of orders may say the same of him who sent them. */
function kindsOf(records: readonly PersonValues[]): readonly Kind[] {
  if (records.length === 1) return [{ values: records[0]!, times: 1 }];
  return getOrMake(kindsOfMany, records, () => {
    const kinds: Kind[] = [];
    for (const values of records) {
      const kind = kinds.find((known) => comparedOfNames.every((id) => isSameList(known.values[id], values[id])));
      if (kind) kind.times++;
      else kinds.push({ values, times: 1 });
    }
    return kinds;
  });
}

/** As Sabine and Lena Sabine are, but neither Hans and Hans-Peter nor Agustina and M. Agustina. */
const areCalledOtherwise = ({ ownName: [name = ''] }: PersonValues, { ownName: [other = ''] }: PersonValues) =>
  !isInitial(name) && !isInitial(other) && !name.includes(other) && !other.includes(name);

const isNameless = ({ ownName, furtherName, surname }: PersonValues) =>
  ownName.length + furtherName.length + surname.length === 0;

const mayBeAnybody = (values: PersonValues) => isKnownByTitle(values) && values.furtherName.includes(ANYBODY);
/** Whoever has neither first name nor title is not Frau Berger: her husband may be meant. */
const isTitleOf = (titled: PersonValues, other: PersonValues) =>
  mayBeAnybody(titled) ? !mayBeAnybody(other) : isKnownByTitle(titled) && other.ownName.length > 0;

/** María Vázquez Serrano is rather a daughter of Sra. Serrano. */
const firstSurnameOf = ({ surname, surnames }: PersonValues) => (surnames.length > 1 ? surnames.slice(0, 1) : surname);

const yearOfBirth = ({ birthday: [date] }: PersonValues) => date?.slice(0, 4);
const FEW_NAMESAKES = 3;
/** So many times as many as expected may have one name without a reason. */
const CHANCE = 3;

/** Among more, somebody else will have the name. */
const LOOKED_THROUGH = 1000;

const REPEATED = 2;

/** Two who share a name and a landline have no more. */
const HOMES = 4;

const LETTERS = 'abcdefghijklmnopqrstuvwxyz';
/** Where more of all initials are the same one, two who live together may have it. */
const COMMON_INITIAL = 1 / 8;
/** Among fewer, nobody can tell. */
const FEW_INITIALS = 100;

/** So many people live in one house at most before it is one of many flats. */
const HOUSEHOLD = 8;

/**
 * One of the dates is right, and the others are errors of it. Errors of errors would lead from each namesake in a house
 * to the next.
 */
const areOfOneDay = (dates: Texts) =>
  dates.some((right) => dates.every((date) => !['other', 'apart'].includes(compareDates([right], [date])!)));

function areOfOtherGenerations(a: readonly PersonValues[], b: readonly PersonValues[]): boolean {
  const own = a.flatMap(({ generation }) => generation);
  if (own.length === 0) return false;
  const others = b.flatMap(({ generation }) => generation);
  return others.length > 0 && !shareText(own, others);
}
