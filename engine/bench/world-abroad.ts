/*
 * Invents people and companies of several countries, whose identity is known, and writes flawed
 * records about them. createPeopleAbroad and createCompaniesAbroad first settle a list of parties,
 * note pairs that are easily confused as twins, and then hand createWorld the list with two
 * callbacks: draftOf writes a new record of a party, tell adds one more detail to a record. A
 * draft lists as facts which details of its party it gives, leaving out mistyped mailboxes and
 * wrong birth dates. All draws of a world come from one seeded Random, so an added, dropped or
 * moved draw changes everything after it.
 */
import { createRandom, type Random, withTypingError } from './random.ts';
import { createWorld, type Draft, type World, type WorldOptions } from './world.ts';

/**
 * People and companies of five countries, as their own systems export them: other names, dates, addresses and errors
 * than in the home world. Rules that only fit the one show it in the other.
 */
interface Country {
  code: string;
  /** Makes a small town of a surname. */
  townEnd: string;
  /**
   * Spellings of the country itself; writtenHome picks one at random.
   */
  names: string[];
  men: string[];
  women: string[];
  surnames: string[];
  cities: [city: string, postalCode: string][];
  streets: string[];
  /**
   * The flat is an empty string where there is none, and the result must then show no trace of it.
   */
  address(street: string, number: number, flat: string): string;
  /**
   * Month and day come padded to two digits.
   */
  date(year: string, month: string, day: string): string;
  /**
   * Takes ten digits and gives the ways to write that one number. Countries with nine-digit
   * numbers drop the tenth.
   */
  phone(digits: string): string[];
  /**
   * The first digits of every number, landline or mobile; random ones fill it up to ten.
   */
  dialCode: string;
  trades: string[];
  /**
   * Each inner list holds spellings of one legal form. A company keeps one inner list and its
   * records pick from it.
   */
  legalForms: string[][];
  company(founder: string, trade: string): string;
  /**
   * Takes ten digits, of which the first is not 0, and gives the spellings of one register number.
   * A country may use fewer of them.
   */
  register(digits: string): string[];
}

/**
 * Splits at a comma with a space, so no entry may contain one. Legal forms such as ", Inc." are
 * therefore written as arrays. A name listed twice is drawn more often.
 */
const list = (text: string) => text.split(', ');

const countries: Country[] = [
  {
    code: 'US',
    townEnd: 'ville',
    names: ['US', 'USA', 'United States'],
    men: list(
      'James, Robert, John, Michael, David, William, Richard, Joseph, Thomas, Christopher, Charles, Daniel, Matthew, Anthony, Mark, Steven, Andrew, Kenneth, Joshua, Kevin, Brian, Ronald, Timothy, Jason, Jeffrey, Ryan, Jacob, Nicholas, Tyrone, Darnell, Dwayne, Trey, Chase, Hunter, Bryce, Colton',
    ),
    women: list(
      'Mary, Patricia, Jennifer, Linda, Elizabeth, Barbara, Susan, Jessica, Karen, Sarah, Lisa, Nancy, Sandra, Ashley, Emily, Kimberly, Margaret, Donna, Michelle, Carol, Amanda, Melissa, Deborah, Stephanie, Rebecca, Laura, Latoya, Keisha, Brandi, Kaylee, Destiny, Shanice, Tamika, Breanna',
    ),
    surnames: list(
      "Smith, Johnson, Williams, Brown, Jones, Garcia, Miller, Davis, Rodriguez, Martinez, Hernandez, Lopez, Gonzalez, Wilson, Anderson, Thomas, Taylor, Moore, Jackson, Martin, Lee, Perez, Thompson, White, Harris, Sanchez, Clark, Ramirez, Lewis, Robinson, Walker, Young, Allen, King, Wright, Scott, Torres, Nguyen, Hill, Flores, Green, Adams, Nelson, Baker, Hall, Rivera, Campbell, Mitchell, Carter, Roberts, Kowalczyk, Abernathy, Whitfield, Lindqvist, McAllister, O'Connor, Fitzgerald, Vanderbilt, Yamamoto, Castellano",
    ),
    cities: [
      ['New York', '10025'],
      ['Los Angeles', '90012'],
      ['Chicago', '60614'],
      ['Houston', '77002'],
      ['Phoenix', '85004'],
      ['Boston', '02139'],
      ['Newark', '07102'],
      ['St. Louis', '63101'],
      ['Seattle', '98101'],
      ['Springfield', '62701'],
      ['Portland', '97201'],
      ['Hartford', '06103'],
    ],
    streets: list(
      'Main Street, Oak Street, Maple Avenue, Washington Avenue, Park Boulevard, North Lake Drive, Cedar Lane, Elm Street, 5th Avenue, 42nd Street, Sunset Boulevard, Mill Road, Church Street, Lincoln Avenue, Highland Court, South Main Street, West End Avenue, Martin Luther King Drive',
    ),
    // An empty flat makes the && yield the empty string, so "12 Oak Street" gets no ending, while
    // flat 5 gives "12 Oak Street Apt 5".
    address: (street, number, flat) => `${number} ${street}${flat && ` Apt ${flat}`}`,
    date: (year, month, day) => `${month}/${day}/${year}`,
    // For 2125012345 the first is "(212) 501-2345" and the last the bare digits.
    phone: (d) => [
      `(${d.slice(0, 3)}) ${d.slice(3, 6)}-${d.slice(6)}`,
      `${d.slice(0, 3)}-${d.slice(3, 6)}-${d.slice(6)}`,
      `+1 ${d}`,
      `1-${d.slice(0, 3)}-${d.slice(3, 6)}-${d.slice(6)}`,
      d,
    ],
    dialCode: '2125',
    trades: list(
      'Plumbing, Construction, Medical Supply, Freight, Industries, Foods, Roofing, Software, Dental Care, Auto Parts, Landscaping, Furniture, Security, Electric, Aerospace, Capital, Staffing, Brewing',
    ),
    legalForms: [
      ['Inc.', 'Inc', 'Incorporated', ', Inc.'],
      ['LLC', 'L.L.C.', ', LLC'],
      ['Corp.', 'Corporation', 'Corp'],
      ['Ltd.', 'Limited'],
    ],
    company: (founder, trade) => `${founder} ${trade}`,
    // Nine of the ten digits count: 4123456789 becomes "41-2345678" or "412345678".
    register: (d) => [`${d.slice(0, 2)}-${d.slice(2, 9)}`, d.slice(0, 9)],
  },
  {
    code: 'GB',
    townEnd: 'ton',
    names: ['GB', 'UK', 'United Kingdom', 'England'],
    men: list(
      'Oliver, George, Harry, Noah, Jack, Charlie, Jacob, Alfie, Freddie, Oscar, Alistair, Nigel, Clive, Trevor, Graham, Ian, Gareth, Rhys, Hamish, Angus, Rupert, Giles, Callum, Jamie, Lewis, Connor, Imran, Kwame, Tariq, Piers, Barnaby, Fergus',
    ),
    women: list(
      'Olivia, Amelia, Isla, Ava, Mia, Isabella, Sophia, Grace, Lily, Freya, Emily, Ella, Poppy, Fiona, Gillian, Hilary, Moira, Shona, Bronwen, Sian, Imogen, Harriet, Philippa, Rosalind, Beryl, Maureen, Priya, Ayesha, Yetunde, Cressida, Tamsin',
    ),
    surnames: list(
      "Smith, Jones, Taylor, Brown, Williams, Wilson, Johnson, Davies, Patel, Robinson, Wright, Thompson, Evans, Walker, White, Roberts, Green, Hall, Thomas, Clarke, Jackson, Wood, Harris, Edwards, Turner, Martin, Cooper, Hill, Ward, Hughes, Moore, Clark, King, Harrison, Lewis, Baker, Lee, Allen, Morris, Khan, Scott, Watson, Davis, Parker, James, Bennett, Young, Phillips, Richardson, Mitchell, Bailey, Carter, Cook, Singh, Shaw, Featherstonehaugh, Ashworth, Birtwistle, MacDonald, O'Neill",
    ),
    cities: [
      ['London', 'SW1A 2AB'],
      ['Manchester', 'M14 5RQ'],
      ['Leeds', 'LS6 3HN'],
      ['Bristol', 'BS8 1TH'],
      ['Edinburgh', 'EH8 9YL'],
      ['Cardiff', 'CF10 3AT'],
      ['Newcastle upon Tyne', 'NE1 7RU'],
      ['Stoke-on-Trent', 'ST4 2DE'],
      ['York', 'YO10 5DD'],
    ],
    streets: list(
      "High Street, Station Road, Church Lane, Victoria Road, Green Lane, Manor Road, Kings Road, Queens Road, St John's Road, The Crescent, Mill Lane, Albert Terrace, Park Gardens, Windsor Close, Rose Cottage Lane, London Road",
    ),
    address: (street, number, flat) => (flat ? `Flat ${flat}, ${number} ${street}` : `${number} ${street}`),
    date: (year, month, day) => `${day}/${month}/${year}`,
    // The national form has a leading 0 that the international one drops, or keeps in brackets:
    // "07911 123456", "+44 7911123456", "+44 (0)7911123456".
    phone: (d) => [`0${d.slice(0, 4)} ${d.slice(4)}`, `+44 ${d}`, `+44 (0)${d}`, `0044${d}`],
    dialCode: '7911',
    trades: list(
      'Builders, Joinery, Motors, Bakery, Engineering, Properties, Estates, Interiors, Catering, Haulage, Electrical, Care Homes, Farm Shop, Publishing, Textiles, Consulting, Trading, Couriers',
    ),
    legalForms: [
      ['Ltd', 'Limited', 'Ltd.', 'LTD'],
      ['PLC', 'plc', 'Public Limited Company'],
      ['LLP', 'Limited Liability Partnership'],
    ],
    // The only pattern with " & ", which companyDraft sometimes writes as "and".
    company: (founder, trade) => `${founder} & Sons ${trade}`,
    // One number with and without its leading zero: "04123456" and "4123456".
    register: (d) => [`0${d.slice(0, 7)}`, d.slice(0, 7)],
  },
  {
    code: 'FR',
    townEnd: '-les-Bains',
    names: ['FR', 'France', 'FRANCE'],
    men: list(
      'Jean, Pierre, Michel, André, Philippe, René, Louis, Alain, Jacques, Bernard, Marcel, Daniel, Roger, Jean-Pierre, Jean-Luc, Jean-Claude, François, Éric, Thierry, Cédric, Loïc, Gaëtan, Théophile, Ambroise, Étienne, Rémi, Yanis, Mamadou, Aurélien, Benoît',
    ),
    women: list(
      'Marie, Jeanne, Françoise, Monique, Catherine, Nathalie, Isabelle, Jacqueline, Anne, Sylvie, Marie-Claude, Marie-Christine, Anne-Sophie, Céline, Hélène, Geneviève, Aurélie, Léa, Chloé, Inès, Maëlys, Capucine, Apolline, Clémence, Fatou, Yasmina, Solène',
    ),
    surnames: list(
      "Martin, Bernard, Thomas, Petit, Robert, Richard, Durand, Dubois, Moreau, Laurent, Simon, Michel, Lefebvre, Leroy, Roux, David, Bertrand, Morel, Fournier, Girard, Bonnet, Dupont, Lambert, Fontaine, Rousseau, Vincent, Muller, Lefèvre, Faure, André, Mercier, Blanc, Guérin, Boyer, Garnier, Chevalier, François, Legrand, Gauthier, Perrin, Robin, Clément, Morin, Nicolas, Henry, Roussel, Mathieu, Gautier, Masson, Marchand, de La Tour, Le Goff, d'Estaing, N'Diaye, Benaïssa",
    ),
    cities: [
      ['Paris', '75011'],
      ['Marseille', '13006'],
      ['Lyon', '69003'],
      ['Toulouse', '31000'],
      ['Nice', '06000'],
      ['Bourg-en-Bresse', '01000'],
      ['Saint-Étienne', '42000'],
      ['Châlons-sur-Saône', '71100'],
      ['Bordeaux', '33000'],
    ],
    streets: list(
      "rue de la République, rue Victor Hugo, avenue Jean Jaurès, rue du 8 mai 1945, boulevard Gambetta, place de la Mairie, rue des Écoles, chemin des Vignes, allée des Tilleuls, rue Pasteur, impasse du Moulin, rue de l'Église, avenue du Général de Gaulle, quai de la Loire",
    ),
    // Takes no flat, so flats of French homes never show up in a record.
    address: (street, number) => `${number} ${street}`,
    date: (year, month, day) => `${day}/${month}/${year}`,
    // Uses nine digits after the 0: 6121234567 gives "0612123456" and "06 12 12 34 56".
    phone: (d) => [
      `0${d.slice(0, 9)}`,
      `0${d[0]} ${d.slice(1, 3)} ${d.slice(3, 5)} ${d.slice(5, 7)} ${d.slice(7, 9)}`,
      `+33 ${d.slice(0, 9)}`,
      `+33(0)${d.slice(0, 9)}`,
    ],
    dialCode: '612',
    trades: list(
      'Bâtiment, Plomberie, Menuiserie, Transports, Boulangerie, Pharmacie, Immobilier, Conseil, Électricité, Peinture, Restauration, Vins, Fleurs, Informatique, Automobiles, Maçonnerie, Fromages',
    ),
    legalForms: [
      ['SARL', 'S.A.R.L.', 'Société à responsabilité limitée'],
      ['SAS', 'S.A.S.'],
      ['SA', 'S.A.', 'Société anonyme'],
      ['EURL'],
    ],
    company: (founder, trade) => `${trade} ${founder}`,
    register: (d) => [`${d.slice(0, 3)} ${d.slice(3, 6)} ${d.slice(6, 9)}`, d.slice(0, 9)],
  },
  {
    code: 'ES',
    townEnd: ' del Río',
    names: ['ES', 'España', 'Spain'],
    men: list(
      'Antonio, José, Manuel, Francisco, David, Juan, Javier, José Antonio, Daniel, José Luis, Francisco Javier, Carlos, Jesús, Alejandro, Miguel, José Manuel, Rafael, Pedro, Miguel Ángel, Ángel, Iker, Unai, Xabier, Oriol, Juan Carlos, Juan José, Gorka',
    ),
    women: list(
      'María Carmen, María, Carmen, Ana María, Laura, María Pilar, María Dolores, Isabel, Josefa, María Teresa, Ana, Marta, Cristina, María Ángeles, Lucía, María José, María Isabel, Antonia, Nerea, Ainhoa, Itziar, Montserrat, Rocío, Macarena, María Luisa',
    ),
    surnames: list(
      'García, Rodríguez, González, Fernández, López, Martínez, Sánchez, Pérez, Gómez, Martín, Jiménez, Hernández, Ruiz, Díaz, Moreno, Muñoz, Álvarez, Romero, Gutiérrez, Alonso, Navarro, Torres, Domínguez, Ramos, Vázquez, Ramírez, Gil, Serrano, Morales, Molina, Blanco, Suárez, Castro, Ortega, Delgado, Ortiz, Marín, Rubio, Núñez, Medina, Castillo, Cortés, Garrido, Santos, Guerrero, Lozano, Cano, Cruz, Méndez, Flores, Etxeberria, Puigdollers, Goikoetxea, de la Fuente',
    ),
    cities: [
      ['Madrid', '28013'],
      ['Barcelona', '08001'],
      ['Valencia', '46002'],
      ['Sevilla', '41004'],
      ['Málaga', '29015'],
      ['Vitoria-Gasteiz', '01001'],
      ['Palma de Mallorca', '07001'],
      ['Zaragoza', '50001'],
      ['Bilbao', '48009'],
    ],
    streets: list(
      'Calle Mayor, Calle Real, Avenida de la Constitución, Plaza de España, Calle del Carmen, Paseo de Gracia, Calle San Juan, Avenida de Andalucía, Calle Cervantes, Calle Nueva, Ronda de Toledo, Camino Viejo, Carretera de Cádiz',
    ),
    // The house number follows the street here, as in "Calle Mayor, 12, piso 3".
    address: (street, number, flat) => `${street}, ${number}${flat && `, piso ${flat}`}`,
    date: (year, month, day) => `${day}-${month}-${year}`,
    phone: (d) => [
      d.slice(0, 9),
      `${d.slice(0, 3)} ${d.slice(3, 6)} ${d.slice(6, 9)}`,
      `+34 ${d.slice(0, 9)}`,
      `0034${d.slice(0, 9)}`,
    ],
    dialCode: '655',
    trades: list(
      'Construcciones, Talleres, Transportes, Panadería, Farmacia, Inmobiliaria, Asesores, Bodegas, Restaurante, Electricidad, Muebles, Frutas, Conservas, Textil, Autoescuela, Viajes, Cerámicas',
    ),
    legalForms: [
      ['S.L.', 'SL', 'Sociedad Limitada'],
      ['S.A.', 'SA', 'Sociedad Anónima'],
      ['S.L.U.', 'SLU'],
    ],
    company: (founder, trade) => `${trade} ${founder} e Hijos`,
    // Eight digits behind the letter; the last form adds the country code, as in "ESB41234567".
    register: (d) => [`B${d.slice(0, 8)}`, `B-${d.slice(0, 8)}`, `ESB${d.slice(0, 8)}`],
  },
  {
    code: 'PL',
    townEnd: 'owo',
    names: ['PL', 'Polska', 'Poland'],
    men: list(
      'Piotr, Krzysztof, Andrzej, Tomasz, Paweł, Jan, Michał, Marcin, Jakub, Adam, Marek, Łukasz, Grzegorz, Mateusz, Wojciech, Mariusz, Dariusz, Zbigniew, Maciej, Rafał, Kazimierz, Świętosław, Bolesław, Gniewomir, Przemysław, Wacław',
    ),
    women: list(
      'Anna, Katarzyna, Maria, Małgorzata, Agnieszka, Barbara, Krystyna, Ewa, Elżbieta, Zofia, Teresa, Magdalena, Joanna, Janina, Monika, Danuta, Jadwiga, Aleksandra, Halina, Irena, Bożena, Świętosława, Żaneta, Wiesława, Mieczysława, Bronisława',
    ),
    surnames: list(
      'Nowak, Kowalski, Wiśniewski, Wójcik, Kowalczyk, Kamiński, Lewandowski, Zieliński, Szymański, Woźniak, Dąbrowski, Kozłowski, Mazur, Jankowski, Kwiatkowski, Krawczyk, Kaczmarek, Piotrowski, Grabowski, Zając, Pawłowski, Król, Michalski, Wróbel, Wieczorek, Jabłoński, Nowakowski, Majewski, Stępień, Olszewski, Malinowski, Dudek, Adamczyk, Pawlak, Górski, Sikora, Walczak, Rutkowski, Baran, Michalak, Szewczyk, Ostrowski, Tomaszewski, Zalewski, Wróblewski, Jasiński, Brzęczyszczykiewicz',
    ),
    cities: [
      ['Warszawa', '00-950'],
      ['Kraków', '31-042'],
      ['Łódź', '90-001'],
      ['Wrocław', '50-107'],
      ['Poznań', '61-772'],
      ['Gdańsk', '80-831'],
      ['Szczecin', '70-440'],
      ['Bielsko-Biała', '43-300'],
    ],
    streets: list(
      'ul. Długa, ul. Polna, ul. Leśna, ul. Słoneczna, ul. Krótka, ul. Szkolna, ul. Ogrodowa, al. Jana Pawła II, os. Bolesława Śmiałego, ul. Lipowa, ul. 3 Maja, ul. Brzozowa, pl. Wolności, ul. Kościuszki',
    ),
    // House number and flat are joined by a slash: "ul. Długa 12/3".
    address: (street, number, flat) => `${street} ${number}${flat && `/${flat}`}`,
    date: (year, month, day) => `${day}.${month}.${year}`,
    phone: (d) => [
      d.slice(0, 9),
      `${d.slice(0, 3)}-${d.slice(3, 6)}-${d.slice(6, 9)}`,
      `+48 ${d.slice(0, 9)}`,
      `48${d.slice(0, 9)}`,
    ],
    dialCode: '601',
    trades: list(
      'Budowa, Transport, Piekarnia, Apteka, Nieruchomości, Meble, Hurtownia, Serwis, Stolarnia, Instalacje, Ogrody, Drukarnia, Odzież, Zabawki, Sklep Rybny, Wędliny',
    ),
    legalForms: [
      ['Sp. z o.o.', 'sp. z o. o.', 'Spółka z ograniczoną odpowiedzialnością', 'SP. Z O.O.'],
      ['S.A.', 'SA', 'Spółka Akcyjna'],
      ['sp.j.', 'Spółka jawna'],
    ],
    company: (founder, trade) => `${trade} ${founder}`,
    // Uses all ten digits, which is why a register number is drawn that long: "4123456789",
    // "412-345-67-89", "PL4123456789".
    register: (d) => [
      d.slice(0, 10),
      `${d.slice(0, 3)}-${d.slice(3, 6)}-${d.slice(6, 8)}-${d.slice(8, 10)}`,
      `PL${d.slice(0, 10)}`,
    ],
  },
];

/**
 * Cities, streets, trades and the ways to write dates, phones and addresses are those of the first
 * country, the US, so that entry must stay first. The code differs, so American middle names and
 * suffixes don't apply. Nguyễn fills the first 3 of 27 places, and pickCommon favours the front:
 * (3/27) ** (1/2.2) is about 0.37 of the draws.
 */
const vietnam: Country = {
  ...countries[0]!,
  code: 'VN',
  townEnd: ' An',
  names: ['VN', 'Vietnam', 'Việt Nam'],
  men: list(
    'Văn Hùng, Văn Nam, Minh, Văn Dũng, Đức, Tuấn, Văn Hải, Quang, Long, Hiếu, Thành, Sơn, Khoa, Bảo, Phong, Trung, Cường, Anh, Huy, Kiên, Phúc, Thắng, Vinh, Tùng, Lâm, Tâm, Toàn, Đạt, Việt, Hoàng, Duy, Quân, Khánh, Tiến, Nghĩa, Thịnh',
  ),
  women: list(
    'Thị Lan, Thị Hoa, Thị Hương, Linh, Thị Mai, Thảo, Thị Hằng, Trang, Thủy, Anh, Ngọc, Nhung, Yến, Hạnh, Phương, Thu, Hà, Vân, Nga, Dung, Loan, Hiền, Oanh, Quỳnh, My, Tâm, Xuân, Trinh, Vy, Châu, Bích, Diệp, Khánh, Huyền, Thanh, Nhi',
  ),
  surnames: list(
    'Nguyễn, Nguyễn, Nguyễn, Trần, Trần, Lê, Lê, Phạm, Hoàng, Huỳnh, Phan, Vũ, Võ, Đặng, Bùi, Đỗ, Hồ, Ngô, Dương, Lý, Đinh, Trịnh, Đoàn, Trương, Lương, Mai, Cao',
  ),
};

interface Home {
  country: Country;
  street: string;
  number: number;
  /**
   * Empty where the home has no flat.
   */
  flat: string;
  city: string;
  postalCode: string;
}

function createHome(country: Country, random: Random): Home {
  const [place, postalCode] = random.pick(country.cities);
  // Six homes in ten are in an invented town, such as "Bakerville" or "Martin-les-Bains". It takes
  // over the postal code of the place drawn, so different towns can share a code.
  const city = random.chance(0.6) ? random.pick(country.surnames) + country.townEnd : place;
  // The last digit of the postal code is drawn anew, so "10025" may become "10027". British codes
  // end in letters and stay as they are.
  return {
    country,
    street: random.pick(country.streets),
    number: 1 + random.below(400),
    flat: random.chance(0.3) ? `${1 + random.below(60)}` : '',
    city,
    postalCode: postalCode.replace(/\d$/, () => `${random.below(10)}`),
  };
}

/**
 * Applied in turn, each to its first match only: "South Main Street" becomes "S. Main St". Case
 * matters: "Avenue" is the English word, "avenue" at the start the French one. "ul. " disappears
 * altogether.
 */
const shortWords: [RegExp, string][] = [
  [/\bStreet\b/, 'St'],
  [/\bAvenue\b/, 'Ave.'],
  [/\bBoulevard\b/, 'Blvd'],
  [/\bRoad\b/, 'Rd'],
  [/\bDrive\b/, 'Dr'],
  [/\bLane\b/, 'Ln'],
  [/\bNorth\b/, 'N'],
  [/\bSouth\b/, 'S.'],
  [/\bWest\b/, 'W'],
  [/^avenue\b/, 'av.'],
  [/^boulevard\b/, 'bd'],
  [/^Calle\b/, 'C/'],
  [/^Avenida\b/, 'Avda.'],
  [/^ul\. /, ''],
  [/\bTerrace\b/, 'Terr'],
  [/\bGardens\b/, 'Gdns'],
];

/**
 * NFD splits a letter from its accent, which is then removed. The Polish ł has no such split form
 * and must be replaced by hand: "Łódź" becomes "Lodz".
 */
const withoutAccents = (text: string) =>
  text.normalize('NFD').replace(/\p{M}/gu, '').replace(/ł/g, 'l').replace(/Ł/g, 'L');

/**
 * Writes the same home differently on each call, so that two records of one address seldom agree
 * letter for letter. The home itself isn't changed.
 */
function writtenHome(home: Home, random: Random): NonNullable<Draft['record']['address']> {
  const { country, city, postalCode } = home;
  // A street is either mistyped, in 3 of 100 cases, or shortened, in 40 of the remaining 100, but
  // never both.
  const street = random.chance(0.03)
    ? withTypingError(home.street, random)
    : random.chance(0.4)
      ? shortWords.reduce((text, [word, short]) => text.replace(word, short), home.street)
      : home.street;
  // Three in ten leave out a flat that exists.
  const flat = random.chance(0.7) ? home.flat : '';
  // Where chance says no, the spread of false adds nothing and the key is absent. Some postal
  // codes lose one leading zero and the hyphen: "02139" becomes "2139", "00-950" becomes "0950".
  const place = {
    city: random.chance(0.25) ? withoutAccents(city) : city,
    ...(random.chance(0.85) && {
      postalCode: random.chance(0.15) ? postalCode.replace(/^0/, '').replace('-', '') : postalCode,
    }),
    ...(random.chance(0.45) && { country: random.pick(country.names) }),
  };
  // A quarter give the house number in a field of its own; the flat is then lost.
  if (random.chance(0.25)) return { ...place, street, houseNumber: `${home.number}` };
  return { ...place, street: country.address(street, home.number, flat) };
}

interface Person {
  /**
   * The person's index in the list of people; twins refer to it.
   */
  party: number;
  home: Home;
  /**
   * In the same country as the home, and given in some records instead of it.
   */
  formerHome: Home;
  sex: 'm' | 'w';
  given: string;
  /**
   * Empty except for some people of the US and GB.
   */
  middle: string;
  surname: string;
  /**
   * Strings, with month and day padded to two digits.
   */
  born: [year: string, month: string, day: string];
  landline: string;
  mobile: string;
  mailbox: string;
  suffix: string;
  /**
   * Set on a father and son with the same name, who share home and landline too. Birth date and
   * mobile number still tell them apart.
   */
  hasDouble?: boolean;
}

/** A third is called Nguyễn, and no list holds their first names. */
export const createPeopleOfFewNames = (options: WorldOptions) => createPeopleAbroad(options, [vietnam]);

export function createPeopleAbroad(options: WorldOptions, homes = countries): World {
  // The same options give the same world; without a seed it is 7.
  const random = createRandom(options.seed ?? 7);
  const people: Person[] = [];
  const twins: [number, number][] = [];
  // Both years are included. Days end at 28, so every date exists in every month.
  const birth = (from: number, to: number): Person['born'] => [
    `${from + random.below(to - from + 1)}`,
    `${1 + random.below(12)}`.padStart(2, '0'),
    `${1 + random.below(28)}`.padStart(2, '0'),
  ];
  // Adds one person; whatever details doesn't fix is drawn. The person returned is the one in the
  // list, so later changes to it count.
  const settle = (details: Partial<Person> = {}): Person => {
    const home = details.home ?? createHome(random.pick(homes), random);
    const { country } = home;
    const sex = details.sex ?? random.pick(['m', 'w'] as const);
    const names = sex === 'm' ? country.men : country.women;
    // Spaniards get two surnames, drawn evenly; elsewhere the first names of the list are far more
    // common.
    const surname =
      details.surname ??
      (country.code === 'ES'
        ? `${random.pick(country.surnames)} ${random.pick(country.surnames)}`
        : random.pickCommon(country.surnames));
    // Details replace the defaults, yet those are drawn all the same. The party comes after the
    // spread, so details can't set it. It equals the index only because the push follows with
    // nobody settled in between.
    const person: Person = {
      home,
      formerHome: createHome(country, random),
      given: random.pickCommon(names),
      middle: /^(US|GB)$/.test(country.code) && random.chance(0.6) ? random.pick(names) : '',
      born: birth(1940, 2004),
      landline: `${country.dialCode}${random.digits(10 - country.dialCode.length)}`,
      mobile: `${country.dialCode}${random.digits(10 - country.dialCode.length)}`,
      mailbox: `${random.pick(['info', 'home', 'me', 'contact', 'sunny', 'biker', 'cat'])}.${random.digits(6)}@${random.pick(['example.com', 'mail.example', 'post.example'])}`,
      suffix: '',
      ...details,
      party: people.length,
      sex,
      surname,
    };
    people.push(person);
    return person;
  };
  const settleFamily = () => {
    const father = settle({ sex: 'm', born: birth(1945, 1975), suffix: '' });
    const { home, surname, landline } = father;
    // The family's mailbox is decided once: either all start out with the father's or each has
    // their own.
    const shared = { home, landline, surname, ...(random.chance(0.25) && { mailbox: father.mailbox }) };
    const taken = new Set([father.given]);
    const year = Number(father.born[0]);
    // The mother comes first, born within five years of the father; children follow.
    const others = [settle({ ...shared, sex: 'w', born: birth(year - 5, year + 5) })];
    // The start value is drawn once, which gives none to four children. A father born in 1950 has
    // them between 1972 and 1986.
    for (let child = random.below(5); child > 0; child--)
      others.push(settle({ ...shared, born: birth(year + 22, year + 36) }));
    // Brothers and sisters have names of their own; some sons get their father's, with a suffix where that is the custom.
    for (const person of others) {
      // Draws until the name is free in this family. It ends because a family has six members at
      // most and the name lists are far longer.
      while (taken.has(person.given))
        person.given = random.pick(person.sex === 'm' ? home.country.men : home.country.women);
      taken.add(person.given);
    }
    // The last child, or the mother where there are no children; the check for a man then rules
    // her out.
    const son = others.at(-1)!;
    if (son.sex === 'm' && others.length > 1 && random.chance(0.1)) {
      const isNumbered = home.country.code === 'US';
      // Changes people who are already in the list. Only Americans get Sr. and Jr.; elsewhere
      // father and son have exactly the same name.
      Object.assign(father, { hasDouble: true, suffix: isNumbered ? 'Sr.' : '' });
      Object.assign(son, {
        given: father.given,
        middle: father.middle,
        hasDouble: true,
        suffix: isNumbered ? 'Jr.' : '',
      });
    }
  };
  // Twins share home, surname, landline and birth date. Their sex may differ, and mobile and
  // mailbox are drawn separately.
  const settleTwins = () => {
    const first = settle();
    const { home, surname, landline, born } = first;
    const second = settle({ home, surname, landline, born });
    // Nobody calls his twins Jean and Jean-Pierre.
    const isOther = (name: string) => !name.includes(first.given) && !`${first.given} ${first.middle}`.includes(name);
    const names = (second.sex === 'm' ? home.country.men : home.country.women).filter(isOther);
    second.given = random.pick(names);
    // Taken as party numbers, not as people.
    twins.push([first.party, second.party]);
  };
  // Someone with the same name in the same country, but with another home, birth date, phone and
  // mailbox. The pair isn't noted among the twins.
  const settleNamesake = () => {
    const { sex, given, surname, home } = random.pick(people);
    settle({ sex, given, surname, home: createHome(home.country, random) });
  };

  // Needed before the loop: settleNamesake picks from the people there are and would fail on an
  // empty list.
  settle();
  // For 1,000 records it stops at 350 people or a few more, since a family of six may settle when
  // 349 are there.
  while (people.length < options.records * 0.35) {
    // Entries stand several times to weigh them: of seven draws, three are single people, two
    // families, one twins and one a namesake.
    random.pick([
      () => settle(),
      () => settle(),
      () => settle(),
      settleFamily,
      settleFamily,
      settleTwins,
      settleNamesake,
    ])();
  }
  return createWorld(options, {
    parties: people,
    twins,
    random,
    draftOf: (person) => personDraft(person, random),
    tell(person, { record, facts }) {
      // Replaces any date the draft had, a wrong one included, by the true one, year first.
      record.dateOfBirth = person.born.join('-');
      facts.push('birth');
    },
  });
}

/**
 * Writes one record of a person with the errors and habits of data entry. The steps build on each
 * other: local forms of the name come first, then shortening, typing errors, accents, suffix and
 * capitals.
 */
function personDraft(person: Person, random: Random): Draft {
  // Can be taken off the object because the functions of createRandom don't use this.
  const { chance } = random;
  const { country } = person.home;
  // Copies, so that the errors of one record don't reach the person's next one.
  let { given, surname } = person;
  // Families share the father's form of the surname, so the female one is made here: "Kowalski"
  // becomes "Kowalska", "Nowak" stays.
  if (country.code === 'PL' && person.sex === 'w') surname = surname.replace(/ski$/, 'ska');
  // Keeps only the first of two surnames: "García López" becomes "García", and "de la Fuente Ruiz"
  // becomes "de la Fuente" thanks to the optional prefix.
  if (country.code === 'ES' && chance(0.3)) surname = surname.replace(/^((?:de la )?\S+) .*$/, '$1');
  // Either the first name shrinks to "J.", or the middle name is added, as "James R." or in full.
  if (chance(0.05)) given = `${given[0]}.`;
  else if (person.middle && chance(0.4)) given += chance(0.5) ? ` ${person.middle[0]}.` : ` ${person.middle}`;
  // At most one of the two names is mistyped.
  if (chance(0.05)) surname = withTypingError(surname, random);
  else if (chance(0.03)) given = withTypingError(given, random);
  if (chance(0.3)) [given, surname] = [withoutAccents(given), withoutAccents(surname)];
  // Added after the typing errors, so it is never mistyped, but before the capitals: "SMITH JR.".
  if (person.suffix && chance(0.8)) surname += ` ${person.suffix}`;
  if (chance(0.2)) [given, surname] = [given.toUpperCase(), surname.toUpperCase()];

  const record: Draft['record'] = {
    source: random.pick(['pos', 'loyalty', 'legacy']),
    firstName: given,
    lastName: surname,
  };
  // Some records have first name and surname in each other's field; others hold both in lastName,
  // as "Smith, James" or "James Smith", with no firstName at all.
  if (chance(0.03)) [record.firstName, record.lastName] = [surname, given];
  else if (chance(0.05)) {
    delete record.firstName;
    record.lastName = chance(0.5) ? `${surname}, ${given}` : `${given} ${surname}`;
  }
  // Names what this record tells of the person. Details given wrongly on purpose, such as a
  // shifted birth date, are left out.
  const facts: string[] = [];
  if (chance(0.55)) {
    const [year, month, day] = person.born;
    const isWrong = chance(0.02);
    // Half the dates are written the country's way, so 03/07 is March 7 in an American record and
    // July 3 in a British one.
    record.dateOfBirth = chance(0.5) ? `${year}-${month}-${day}` : country.date(year, month, day);
    // Always another day than the real one: the 7th becomes the 11th, and the 11th the 12th.
    if (isWrong) record.dateOfBirth = `${year}-${month}-${day === '11' ? '12' : '11'}`;
    else facts.push('birth');
  }
  if (chance(0.5)) {
    // Capitals don't spoil the mailbox as a fact; a typing error, which starts again from the
    // original spelling, does.
    record.email = chance(0.2) ? person.mailbox.toUpperCase() : person.mailbox;
    if (chance(0.03)) record.email = withTypingError(person.mailbox, random);
    else facts.push('mailbox');
  }
  if (chance(0.55)) {
    const isMobile = chance(0.6);
    record.phone = random.pick(country.phone(isMobile ? person.mobile : person.landline));
    // Kept apart because a landline belongs to the whole family, a mobile number to one person.
    facts.push(isMobile ? 'mobile' : 'landline');
  }
  if (chance(0.75)) {
    const hasMoved = chance(0.15);
    record.address = writtenHome(hasMoved ? person.formerHome : person.home, random);
    // The old and the present address are different facts: a record with one and a record with the
    // other have no home in common.
    facts.push(hasMoved ? 'former home' : 'home');
  }
  return { party: person.party, record, facts };
}

interface Company {
  party: number;
  home: Home;
  formerHome: Home;
  /**
   * Without the legal form, which companyDraft adds.
   */
  name: string;
  /**
   * The spellings of this company's one legal form.
   */
  legalForm: string[];
  register: string;
  hasDouble?: boolean;
}

export function createCompaniesAbroad(options: WorldOptions): World {
  const random = createRandom(options.seed ?? 7);
  const companies: Company[] = [];
  const twins: [number, number][] = [];
  // Adds one company, drawing whatever details leaves open. As with people, the party is the
  // index, so the push must follow directly.
  const found = (details: Partial<Company> = {}): Company => {
    const home = details.home ?? createHome(random.pick(countries), random);
    const { country } = home;
    // Half the companies carry two surnames, such as "Smith Baker Roofing".
    const founder = `${random.pick(country.surnames)}${random.chance(0.5) ? ` ${random.pick(country.surnames)}` : ''}`;
    // A leading 0 of the register number becomes 4, so that a spelling with and one without an
    // added zero can't be mixed up with the number's own digits.
    const company: Company = {
      home,
      formerHome: createHome(country, random),
      name: country.company(founder, random.pick(country.trades)),
      legalForm: random.pick(country.legalForms),
      register: random.digits(10).replace(/^0/, '4'),
      ...details,
      party: companies.length,
    };
    companies.push(company);
    return company;
  };
  // Each turn adds one company or two: 1,000 records give 500 or 501.
  while (companies.length < options.records * 0.5) {
    const first = found();
    const { home, name, legalForm } = first;
    const { trades } = home.country;
    // Always finds one, since every country's company() puts the trade into the name.
    const oldTrade = trades.find((trade) => name.includes(trade))!;
    const event = random.next();
    // All three variants are built on each turn, though one at most is used, so the number of
    // draws doesn't depend on the event. The sister has the same home but another trade, the
    // numbered one a number behind the name, the branch the same name elsewhere in the country.
    const details = {
      sister: {
        home,
        name: name.replace(
          oldTrade,
          random.pick([...trades, 'Holdings', 'Group'].filter((trade) => trade !== oldTrade)),
        ),
      },
      numbered: { home, legalForm, name: `${name} ${random.pick(['2', 'II', 'III', '24'])}` },
      branch: { home: createHome(home.country, random), name, legalForm },
    };
    // One draw decides: 15 in 100 get a sister, 5 a numbered company, 7 a branch, and 73 nothing.
    const other = event < 0.15 ? details.sister : event < 0.2 ? details.numbered : event < 0.27 ? details.branch : null;
    // The relative is a party of its own with its own register number, so joining the two would be
    // an error.
    if (other) twins.push([first.party, found(other).party]);
  }
  return createWorld(options, {
    parties: companies,
    twins,
    random,
    draftOf: (company) => companyDraft(company, random),
    tell(company, { record, facts }) {
      // Puts in the true register number, in any of the country's spellings.
      record.registrationNumber = random.pick(company.home.country.register(company.register));
      facts.push('register');
    },
  });
}

function companyDraft(company: Company, random: Random): Draft {
  const { chance } = random;
  const { country } = company.home;
  let { name } = company;
  if (chance(0.04)) name = withTypingError(name, random);
  if (chance(0.2)) name = name.replace(' & ', ' and ');
  // Comes before the legal form is added, so that "Société anonyme" keeps its accents.
  if (chance(0.3)) name = withoutAccents(name);
  // Four in five names get a legal form. The replacement closes the gap before a comma: "Smith
  // Foods , Inc." becomes "Smith Foods, Inc.".
  if (!chance(0.2)) name = `${name} ${random.pick(company.legalForm)}`.replace(' ,', ',');
  // Drawn even if the record gets no address.
  const hasMoved = chance(0.07);
  const record: Draft['record'] = {
    source: random.pick(['ledger', 'tenders', 'legacy']),
    companyName: chance(0.25) ? name.toUpperCase() : name,
  };
  const facts: string[] = [];
  if (chance(0.85)) {
    record.address = writtenHome(hasMoved ? company.formerHome : company.home, random);
    facts.push(hasMoved ? 'former home' : 'home');
  }
  if (chance(0.5)) {
    // Spelled anew for each record, so two records of one company may show "412 345 678" and
    // "412345678".
    record.registrationNumber = random.pick(country.register(company.register));
    facts.push('register');
  }
  return { party: company.party, record, facts };
}
