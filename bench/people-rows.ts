/** The cells of a large table of people: 12 columns of every kind, the same on each run. */
export function peopleRows(count: number): Record<string, string>[] {
  // One generator serves all cells, so a draw added or left out shifts the content of those after
  // it.
  const random = seededRandom(7);
  const pick = (list: string[]) => list[Math.floor(random() * list.length)]!;
  // A draw of 0.0421 with length 3 gives 42, padded to "042".
  const digits = (length: number) => String(Math.floor(random() * 10 ** length)).padStart(length, '0');
  const rows: Record<string, string>[] = [];
  for (let i = 0; i < count; i++) {
    const firstName = pick(FIRST_NAMES);
    const lastName = pick(LAST_NAMES) + pick(LAST_NAME_ENDS);
    // About one row in five has an empty e-mail cell, and then also skips the two draws for its
    // digits and domain.
    const hasEmail = random() < 0.8;
    const cells = [
      `C-${digits(8)}`,
      firstName,
      lastName,
      hasEmail ? `${firstName}.${lastName}${digits(2)}@${pick(MAIL_DOMAINS)}`.toLowerCase() : '',
      `${pick(PHONE_CODES)} ${digits(3)} ${digits(7)}`,
      isoDay(random() * 80 * 365 - 60 * 365),
      `${pick(LAST_NAMES)}straße ${1 + Math.floor(random() * 200)}`,
      pick(CITIES),
      digits(5),
      pick(['DE', 'AT', 'CH', 'FR', 'IT']),
      (random() * 90_000).toFixed(2),
      new Date(Date.UTC(2020, 0, 1) + Math.floor(random() * 1.5e11)).toISOString(),
    ];
    // Cells cut out of one line, as a file reader gives them: texts that nothing has hashed or compared before.
    const line = cells.join(';').split(';');
    // Names and cells meet by position. No cell may contain a semicolon, or the split would shift
    // the ones behind it.
    rows.push(Object.fromEntries(PEOPLE_COLUMNS.map((column, at) => [column, line[at]!])));
  }
  return rows;
}

/**
 * Has to keep the order in which peopleRows lists its cells.
 */
export const PEOPLE_COLUMNS = [
  'customer',
  'firstName',
  'lastName',
  'email',
  'phone',
  'dateOfBirth',
  'street',
  'city',
  'postalCode',
  'country',
  'balance',
  'recordedAt',
];

const FIRST_NAMES = ['Anna', 'Ben', 'Clara', 'David', 'Élodie', 'Felix', 'Grete', 'Hans', 'Ida', 'Jürgen', 'Klara'];
const LAST_NAMES = ['Berg', 'Linden', 'Eich', 'Sommer', 'Winter', 'Hof', 'Wald', 'Stein', 'Brunn', 'Feld', 'Müll'];
const LAST_NAME_ENDS = ['', 'er', 'mann', 'bauer', 'hofer', 'meier', 'inger', 'ing', 'ner', 'wirth', 'huber'];
const MAIL_DOMAINS = ['example.com', 'example.org', 'mail.example', 'post.example', 'firma.example'];
const PHONE_CODES = ['+49', '+43', '+41', '+33', '+39'];
const CITIES = ['Berlin', 'Wien', 'Zürich', 'München', 'Hamburg', 'Graz', 'Basel', 'Paris', 'Mailand', 'Köln'];

/**
 * Negative days work too: -1 gives 1969-12-31. The birth dates made with it lie between January
 * 1910 and December 1989.
 */
const isoDay = (daysAfter1970: number) => new Date(Math.floor(daysAfter1970) * 86_400_000).toISOString().slice(0, 10);

function seededRandom(seed: number): () => number {
  let state = seed;
  return () => {
    // Math.imul keeps the product to 32 bits, and >>> 0 makes the sum unsigned; a negative state
    // would give negative list indexes. Seed 7 first yields about 0.2388, which picks index 2 of
    // the eleven first names, Clara.
    state = (Math.imul(state, 1_664_525) + 1_013_904_223) >>> 0;
    return state / 2 ** 32;
  };
}
