/*
 * Holds the wording that explains a search to the AI service, and puts it together for one use
 * case. The background goes into the request once, while the options and the question are made by
 * functions that the caller runs for each field and each token. A field is described by its id if
 * the use case has a text for it, otherwise by its type.
 */
import type { FieldAssignmentRequest } from '../../shared/ipc-contracts/ai.ts';

// What the AI service is told before it reads a typed search into fields.

type UseCase = FieldAssignmentRequest['useCase'];
type SearchField = FieldAssignmentRequest['fields'][number];

/**
 * The fallback for a field whose id has no text in the use case. As a full Record it makes a new
 * field type a compile error until it is described here.
 */
const KIND: Record<SearchField['type'], string> = {
  text: 'a text value',
  date: 'a date',
  datetime: 'a date and time',
  number: 'a number',
};

/**
 * `whose` is a possessive that stands right before "address": `the person’s` gives "the city or
 * town of the person’s address". The keys are flat ids with a dot in them, not nested objects,
 * because they are matched against the field's id as a whole.
 */
const addressFields = (whose: string) => ({
  'address.street': `the street name of ${whose} address, without the house number`,
  'address.houseNumber': `the house number of ${whose} address: a short number next to the street, perhaps with a letter`,
  'address.postalCode': `the postal code of ${whose} address`,
  'address.city': `the city or town of ${whose} address`,
  'address.country': `the country of ${whose} address, as a name or a code`,
});

const SOURCE_FIELDS = {
  source: 'the name of the source system that a record came from, such as a CRM',
  sourceID: 'the record’s own id in its source system',
};

interface UseCaseTexts {
  /** What the records describe. */
  plural: string;
  /**
   * Sent once per request, as `useCase` in the background.
   */
  guidance: string;
  /**
   * Keyed by field id. An id that is missing here is no error: the field is then described by its
   * type, as all fields of `custom` are.
   */
  fields: Record<string, string>;
}

const USE_CASES: Record<UseCase, UseCaseTexts> = {
  person: {
    plural: 'persons',
    guidance:
      'People mostly type the name first, the given name before the family name, though some reverse them. Then mostly follows the address (street, house number, postal code, city, country), a date of birth, an e-mail address or a phone number. A date is mostly the date of birth. Four or five digits beside a city are mostly a postal code, and a short number beside a street is mostly a house number.',
    fields: {
      firstName: 'the given name, usually the first word of a typed name, sometimes several words',
      lastName: 'the family name, usually after the first name, possibly of several words or with a hyphen',
      dateOfBirth: 'the date of birth',
      email: 'the e-mail address',
      phone: 'the phone number, often typed in several groups of digits',
      ...addressFields('the person’s'),
      ...SOURCE_FIELDS,
    },
  },
  company: {
    plural: 'companies',
    guidance:
      'People mostly type the company’s name first. It may have several words and includes the legal form (GmbH, Ltd, Inc, AG, SA and the like). Letters and digits mixed are mostly a registration number. Then mostly follows the company’s address (street, house number, postal code, city, country). Four or five digits beside a city are mostly a postal code.',
    fields: {
      companyName: 'the company’s name with its legal form, usually the first words, often several',
      registrationNumber:
        'the registration number, a code of letters and digits, such as the commercial-register number HRB 12345',
      ...addressFields('the company’s'),
      ...SOURCE_FIELDS,
    },
  },
  custom: {
    plural: 'entities',
    guidance:
      'The tokens describe an entity of the kind that the search fields describe. Choose by the labels and groups of the fields and by what each token looks like.',
    fields: {},
  },
};

/**
 * What a request needs for one use case. Only `option` has a short form, because its texts are
 * repeated in every question and so make up most of a large request.
 */
export interface SearchBriefing {
  background: Record<'system' | 'task' | 'shapes' | 'useCase', string>;
  /** A brief one is for requests that would be too large. */
  option(field: SearchField, isBrief: boolean): string;
  /**
   * `index` counts from zero and has to be the token's place in the `tokens` list of the state,
   * since the question refers to it by that path.
   */
  question(index: number, token: string): string;
}

export function searchBriefingFor(useCase: UseCase): SearchBriefing {
  const { plural, guidance, fields } = USE_CASES[useCase];
  return {
    background: {
      system: `Vandrel is an entity-resolution system. It holds records from several sources about real-world ${plural} and finds them by a search that compares the searched values with those of the records, field by field.`,
      task: 'Somebody has typed a search into a single box without naming any field. The text was split into the tokens listed in `tokens`, in the order in which they were typed. For each token, choose the search field that it is meant for. Every token gets a field: a wrong field costs little, while a dropped token loses what it would have found. Several tokens may go into one field, where they are joined in the order typed: a first name of two words, a street of several words, a city of two words, a phone number typed in groups of digits. Read the tokens together and in their order, because the neighbours of a token show what it is.',
      shapes:
        'The `shape` of each token was determined beforehand. `email`: an e-mail address. `date`: a calendar date. `number`: digits only. `phone`: a phone number, with a leading plus sign or digits with separators. `code`: letters and digits mixed. `word`: letters only. `other`: anything else.',
      useCase: guidance,
    },
    // For a person, the id `address.city` with the label City and the group Address gives "City
    // (Address): the city or town of the person’s address." The brief form is "City (Address)." A
    // list field keeps its sentence about several values in both forms.
    option: ({ id, label, group, type, list }, isBrief) => {
      const name = group ? `${label} (${group})` : label;
      // Field ids come with the request. A plain lookup would also find inherited members, so that
      // an id such as `toString` would put a function's source into the text.
      const description = isBrief ? '' : `: ${Object.hasOwn(fields, id) ? fields[id] : KIND[type]}`;
      return `${name}${description}.${list ? ' It takes several values.' : ''}`;
    },
    // Quoting as JSON keeps the token's end clear even if it has quotes itself: York "NY" becomes
    // "York \"NY\"".
    question: (index, token) => `Which search field is \`tokens[${index}]\` (${JSON.stringify(token)}) meant for?`,
  };
}
