/*
 * Pins down how files of text, JSON and spreadsheets become named columns and rows. Most cases
 * write a small file, read it with readRawRows, and compare header, cells and failures; a few call
 * readIndexedRows, csvSource or fileBytes directly. The files share one folder and often a name,
 * so each has to be read before the next of that name is written.
 */
import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { utils, write } from '@e965/xlsx';
import { expect, it } from 'vitest';
import { toCsv } from '../../shared/csv.ts';
import { csvSource } from './csv-source.ts';
import { fileBytes } from './data-bytes.ts';
import { readIndexedRows, readRawRows } from './read-rows.ts';

const folder = process.env.VANDREL_USER_DATA!;

function file(name: string, content: string | Uint8Array): string {
  const path = join(folder, name);
  writeFileSync(path, content);
  return path;
}

/** The rows with their cells in the order of the columns. */
function read(name: string, content: string | Uint8Array, maxRows?: number) {
  // Cells are looked up by column name, so the first list is the header and each later one has its
  // length. Without rows there are no columns either, which leaves [[]].
  const { columns, rows, failed } = readRawRows(file(name, content), maxRows);
  const cells = [columns, ...rows.map(({ values }) => columns.map((column) => values[column]))];
  return { cells, failed: failed.map(({ place, error }) => `${place}: ${error}`) };
}

const umlauts = [
  ['name', 'ort'],
  ['Müller', 'Köln'],
];
/**
 * The mark becomes the bytes FF FE. In the swapped case, swap16 turns the whole buffer round, so
 * that it starts with FE FF.
 */
const utf16 = (text: string) => Buffer.from(`\ufeff${text}`, 'utf16le');

// Each case holds the content, then the expected header and rows. Under "odd headers", `__proto__`
// counts as taken from the start and gets a (2); the fifth column has a value but no name and
// becomes "Column 5"; the sixth has neither and goes. Under "formulas that failed", the first and
// last rows turn blank once their errors are emptied, so they vanish, while "#1" is an ordinary
// value.
it.each<[string, string | Uint8Array, string[][]]>([
  ['UTF-8 with a mark', '\ufeffname,ort\nMüller,Köln\n', umlauts],
  ['the characters of Windows', Buffer.from('name;ort\r\nM\xfcller;K\xf6ln\r\n', 'latin1'), umlauts],
  ['UTF-16 with tabs', utf16('name\tort\r\nMüller\tKöln\r\n'), umlauts],
  ['UTF-16, its bytes swapped', utf16('name|ort\nMüller|Köln').swap16(), umlauts],
  [
    'lines in two encodings',
    Buffer.concat([Buffer.from('name,ort\nMüller,Köln\n'), Buffer.from('M\xfcller,K\xf6ln', 'latin1')]),
    [...umlauts, umlauts[1]!],
  ],
  [
    'a line that names the delimiter',
    'sep=;\r\na;b\r\n1,5;2,5',
    [
      ['a', 'b'],
      ['1,5', '2,5'],
    ],
  ],
  [
    'more commas than delimiters',
    'a;b\n1,5,5;"2,5;"\n3,5,5;4',
    [
      ['a', 'b'],
      ['1,5,5', '2,5;'],
      ['3,5,5', '4'],
    ],
  ],
  [
    'names with as many commas as delimiters',
    'Nachname, Vorname;Ort\nLund, Ada;Bern\nLi, Bo; Kiel',
    [
      ['Nachname, Vorname', 'Ort'],
      ['Lund, Ada', 'Bern'],
      ['Li, Bo', ' Kiel'],
    ],
  ],
  [
    'line ends of old computers',
    'a,b\r1,2\r3,4',
    [
      ['a', 'b'],
      ['1', '2'],
      ['3', '4'],
    ],
  ],
  [
    'line breaks and quotes in cells',
    'a,b\n"1\r\n""x""", "2" \n',
    [
      ['a', 'b'],
      ['1\r\n"x"', '2'],
    ],
  ],
  [
    'quotes that nobody escaped',
    'a,b\n"Rob "Bob" Li","x"\n5" pipe,"B" C',
    [
      ['a', 'b'],
      ['Rob "Bob" Li', 'x'],
      ['5" pipe', '"B" C'],
    ],
  ],
  [
    'short, long and blank lines',
    'a,b\n1\n\n1,2,3\n , \n',
    [
      ['a', 'b'],
      ['1', ''],
      ['1', '2'],
    ],
  ],
  [
    'odd headers',
    '__proto__,constructor,a,a,,,2019\n1,2,3,4,5,,6',
    [
      ['__proto__ (2)', 'constructor', 'a', 'a (2)', 'Column 5', '2019'],
      ['1', '2', '3', '4', '5', '6'],
    ],
  ],
  ['one column', 'mail\na@example.com', [['mail'], ['a@example.com']]],
  ['a list without a heading', '\na@example.com\nb@example.com', [['Column 1'], ['a@example.com'], ['b@example.com']]],
  ['a list of names', 'name\nSmall, Zacharias\nLi,Ada', [['name'], ['Small, Zacharias'], ['Li,Ada']]],
  ['a list with a delimiter behind each line', 'name\nAda,\nBob,', [['name'], ['Ada'], ['Bob']]],
  ['a list of amounts', 'amount\n1,5\n12,25', [['amount'], ['1,5'], ['12,25']]],
  [
    'a table whose header is too short',
    'Members\n17;Ada\n18;"Bob; B."',
    [
      ['Members', 'Column 2'],
      ['17', 'Ada'],
      ['18', 'Bob; B.'],
    ],
  ],
  [
    'formulas that failed',
    'a;b\n#N/A;#BEZUG!\n#1;#DIV/0!\n#WERT!;Err:502',
    [
      ['a', 'b'],
      ['#1', ''],
    ],
  ],
  ['a header alone', 'a,b\n', [[]]],
  ['nothing', '', [[]]],
])('reads comma-separated text: %s', (_case, content, cells) => {
  expect(read('people.csv', content)).toEqual({ cells, failed: [] });
});

it.each([
  ['nothing quoted follows', 'a,b,c\n1,"x,2\n3,4,5\n6,7,8\n', ['3', '6']],
  ['a quoted cell follows', 'a,b,c\n1,"x,2\n3,"4",5\n6,7,8\n', ['3', '6']],
])('gives up the line of a quote that nobody closed, and no other: %s', (_case, content, firstCells) => {
  const { cells, failed } = read('people.csv', content);
  expect(cells.slice(1).map(([first]) => first)).toEqual(firstCells);
  expect(failed).toEqual(['2: a quote is never closed']);
});

it('reads back what an export has written, wherever a block of its text ends', () => {
  const rows = [
    ['id', 'address', 'note'],
    ['1', 'Mo, Tu\n12 High Street, Bern, CH\nTh, Fr', ',,\n,,'],
    ['2', '"', 'said "yes",\r\n"no"'],
    ['3', '', '\n"",""\n'],
    ['4', 'a;b|c\td', ' x '],
  ];
  const text = toCsv(rows[0]!, rows.slice(1));
  // The first 40 characters come as one block and the rest one by one, so blocks end inside quoted
  // cells, between doubled quotes and between \r and \n.
  const { header, rows: found } = csvSource([text.slice(0, 40), ...text.slice(40)]);
  // A failed row has no cells and turns into false here, which fails the comparison.
  expect([header, ...[...found].map((row) => 'cells' in row && row.cells)]).toEqual(rows);
});

it('reads JSON documents and lines whatever the file is called', () => {
  // The nested a.b and the key "a.b" share one column. A null gives its column an empty cell,
  // while the empty object f gives no column at all. The bare 2 is the second element, hence place
  // 2.
  const document = '[{"a":{"b":1,"c":[1,{"d":null}]},"e":null,"f":{}},2,{"a.b":true,"g":"x"}]';
  const cells = [
    ['a.b', 'a.c', 'e', 'g'],
    ['1', '[1,{"d":null}]', '', ''],
    ['true', '', '', 'x'],
  ];
  expect(read('people.jsonl', document)).toEqual({ cells, failed: ['2: not a JSON object'] });

  const { cells: lines, failed } = read('people.ndjson', '{"a":1}\r\n\r\n{"b":\r\n7\r\n{"b":2}\r\n');
  expect(lines).toEqual([
    ['a', 'b'],
    ['1', ''],
    ['', '2'],
  ]);
  expect(failed).toEqual([expect.stringMatching(/^3: .*JSON/), '4: not a JSON object']);
});

it.each([
  ['is cut off', '[{"a":1},\n{"a":"b', 'cut off: it ends in line 2'],
  ['has a comma behind its last record', '[{"a":",]"},\n{"a":2},\n\n]', 'a comma too many in line 2, column 8'],
  ['lacks a comma', '[\n{"a":1}\n{"a":2}]', 'broken in line 3, column 1, at: {"a":2}]'],
])('says where a JSON file %s', (_case, content, message) => {
  expect(() => read('people.json', content)).toThrow(message);
});

it('keeps the digits of numbers that are too long for a number', () => {
  // A JavaScript number is exact only up to 9007199254740991, so the long ids would change their
  // last digits on the way. The text of digits has to come through as it is.
  const json = '{"id":12345678901234567890,"ids":[12345678901234567890],"small":0.5,"text":"1234567890123456789"}';
  expect(read('people.json', json).cells[1]).toEqual([
    '12345678901234567890',
    '[12345678901234567890]',
    '0.5',
    '1234567890123456789',
  ]);
});

function workbook(
  rows: unknown[][],
  bookType: 'xlsx' | 'biff8' = 'xlsx',
  formats: Record<string, string> = {},
): Buffer {
  // Dates are taken as UTC, so the expected cells don't depend on the time zone of the machine.
  const sheet = utils.aoa_to_sheet(rows, { UTC: true });
  // Each address has to hold a cell already; a format can't be set on an empty one.
  for (const [cell, format] of Object.entries(formats)) sheet[cell].z = format;
  const other = utils.aoa_to_sheet([['other'], ['sheet']]);
  return write(
    { SheetNames: ['A', 'B'], Sheets: { A: sheet, B: other } },
    { bookType, type: 'buffer', compression: true },
  );
}

it.each([
  ['xlsx', 'xlsx'],
  ['xls', 'biff8'],
] as const)('reads the first sheet of a workbook: %s', (extension, bookType) => {
  // Row 2 is blank and the last column has neither name nor value, so both go. In row 4, 1e10 has
  // a date format but lies behind the year 9999 and stays a number, and 0.1 + 0.2 is rounded to 15
  // digits. The errors of row 5 must not show up as 42 and 7.
  const content = workbook(
    [
      ['name', 'born', 'seen', 'number', 'share', 'at', null],
      [],
      ['Müller', new Date('1925-01-15Z'), new Date('2024-05-01T13:45:30Z'), 123456789012, 0.125, 0.5],
      [null, 1e10, null, 0.1 + 0.2],
      [{ t: 'e', v: 42, w: '#N/A' }, 'Ada', { t: 'e', v: 7, w: '#DIV/0!' }],
      ['cut short', 491711234567, 491711234568, 54.3214, 1067, 491711234569],
    ],
    bookType,
    {
      C3: 'd.m.yy h:mm',
      E3: '0.0%',
      F3: 'hh:mm',
      B4: 'yyyy-mm-dd',
      B6: '@',
      C6: '0.00E+00',
      D6: '0.0',
      E6: '00000',
      F6: '0.00',
    },
  );
  // The last row is about formats that hide digits: 54.3 would lose those of 54.3214, so the full
  // number is given. 01067 hides nothing and keeps its zero, and the decimals of a whole number
  // are dropped.
  expect(read(`people.${extension}`, content)).toEqual({
    cells: [
      ['name', 'born', 'seen', 'number', 'share', 'at'],
      ['Müller', '1925-01-15', '2024-05-01 13:45:30', '123456789012', '12.5%', '12:00'],
      ['', '10000000000', '', '0.3', '', ''],
      ['', 'Ada', '', '', '', ''],
      ['cut short', '491711234567', '491711234568', '54.3214', '01067', '491711234569'],
    ],
    failed: [],
  });
});

// The cover has a single row, which becomes its header and leaves no rows below. "Lists" does have
// one, but is hidden and skipped.
it('reads the sheet behind an empty cover, and names it', () => {
  const names = ['Cover', 'Lists', 'People'];
  const sheets = [[['Members 2024']], [['x'], ['y']], [['name'], ['Ada']]].map((rows) => utils.aoa_to_sheet(rows));
  const Sheets = Object.fromEntries(names.map((name, position) => [name, sheets[position]!]));
  // Matched to the sheet names by position, so visible sheets need an empty entry.
  const Workbook = { Sheets: [{}, { Hidden: 1 as const }, {}] };
  const path = file(
    'members.xlsx',
    write({ SheetNames: names, Sheets, Workbook }, { bookType: 'xlsx', type: 'buffer' }),
  );
  expect(readRawRows(path)).toMatchObject({ rows: [{ place: 2, values: { name: 'Ada' } }], sheet: 'People' });
});

it('keeps all columns of a sheet that begins with a title', () => {
  // The header is as wide as the widest row. With only the title's one cell, "born" and its values
  // would be lost.
  const cells = [['Members'], ['who', 'born'], ['Ada', '1984']];
  expect(read('members.xlsx', workbook(cells)).cells).toEqual([['Members', 'Column 2'], ...cells.slice(1)]);
});

const CLUB = [['Sailing Club, members'], [], ['As of', '2024-05-01'], ['Given Name', 'Surname'], ['Ada', 'Lund']];

it('finds the heading of a table below its title', () => {
  const table = CLUB.slice(-2);
  expect(read('members.xlsx', workbook(CLUB)).cells).toEqual(table);
  expect(read('members.csv', CLUB.map((cells) => cells.join(';')).join('\r\n')).cells).toEqual(table);
  const quoted = '"Sailing\nClub"\r\nGiven Name,Surname\r\nAda,Lund\r\n"Emre,x\r\n';
  expect(read('members.csv', quoted)).toEqual({ cells: table, failed: ['5: a quote is never closed'] });
});

// The number says how many lines stand above the expected heading. The first two texts leave a
// column of their first line empty; the third fills both, so "Word" and "Meaning" stay the header
// although "Name" follows below.
it.each([
  ['a title with its date', 'Sailing Club;;2024-05-01\nGiven Name;Surname;E-Mail\nAda;Lund;ada@example.com', 1],
  ['the names of groups of columns', 'Person;;Address\nGiven Name;Surname;City\nAda;Lund;Kiel', 1],
  ['no row that is as wide', 'Word;Meaning\nLand;Name\nMeer;Sea', 0],
])('finds the heading below %s', (_case, text, titleLines) => {
  const table = text.split('\n').slice(titleLines);
  expect(read('members.csv', text).cells).toEqual(table.map((line) => line.split(';')));
});

it.each([
  ['numbers', 'Summer party;;\nName;Club;Table\nAda Lund;SC Kiel;4\nEmre Karahan;;12\n', 1],
  ['email addresses', 'Newsletter\nE-Mail\nada@example.com\nemre@example.com\n', 1],
  ['a date beside the title', 'Summer party;;\nDatum;2024-05-01;\nNo.;E-Mail;Table\n7;ada@example.com;4\n8;;12\n', 2],
])('finds a heading with one known name above %s', (_case, text, titleLines) => {
  // Without trimEnd, the last line break would add an empty row to what is expected.
  const table = text.trimEnd().split('\n').slice(titleLines);
  expect(read('guests.csv', text).cells).toEqual(table.map((line) => line.split(';')));
});

// The words below the first line, such as Stadt, Land or Mail, could be names of columns, but are
// values here. Every row has to survive, and the empty second heading becomes "Column 2".
it.each([
  'Name;\nAda Lund;Kiel\nEmre Karahan;Husum',
  'Name;\nStadt;unknown\nKarahan;12',
  'Guests;\nLand;4\nKarahan;12',
  'Calls;\nby;times\nMail;unknown\nFax;12',
])('takes no row of %j for another heading', (text) => {
  const rows = text.split('\n').map((line) => line.split(';'));
  expect(read('members.csv', text).cells).toEqual([[rows[0]![0], 'Column 2'], ...rows.slice(1)]);
});

it('reads as many rows of a sheet as are wanted, however many blank ones lie between them', () => {
  // Names stand at n = 1, 9, 17, 25 and 33, so the fifth lies in row 35 of the sheet. When a cut
  // sheet holds fewer filled rows than are wanted, sheetSource reads it again without a limit. The
  // header makes it six.
  const spaced = Array.from({ length: 40 }, (_, n) => (n % 8 === 1 ? [`name ${n}`] : []));
  expect(read('members.xlsx', workbook([['name'], ...spaced]), 5).cells).toHaveLength(6);
});

// The first bytes decide, not the extension: plain text goes to csvSource, while a "<" at the
// start goes to the spreadsheet reader. 01067 has to stay text there, since a number would lose
// its zero.
it('reads text and web tables that are called workbooks', () => {
  expect(read('export.xls', 'name\tort\nMüller\tKöln').cells).toEqual(umlauts);
  const table = '<table><tr><td>plz</td></tr><tr><td>01067</td></tr></table>';
  expect(read('export.xls', table).cells).toEqual([['plz'], ['01067']]);
});

// The first two keep the opening bytes of a workbook and fail in the spreadsheet reader. The last
// has none of them, is taken for text and is refused as such.
it.each<[string, (whole: Buffer) => Buffer, string]>([
  ['cut off', (whole) => whole.subarray(0, whole.length / 2), 'This spreadsheet is damaged.'],
  ['with a wrong byte', (whole) => whole.fill(whole[900]! ^ 1, 900, 901), 'This spreadsheet is damaged.'],
  ['that is none', () => Buffer.from([1, 2, 0, 3]), 'This file is damaged, or of a kind that holds no text.'],
])('refuses a spreadsheet %s', (_case, damage, message) => {
  // Enough rows for the file to reach beyond byte 900, where one bit is flipped.
  const rows = Array.from({ length: 500 }, (_, n) => [n, `name ${n * 7919}`]);
  const path = file('people.xlsx', damage(workbook(rows)));
  expect(() => readRawRows(path)).toThrow(message);
});

it('says which file is gone', () => {
  expect(() => readRawRows(join(folder, 'gone.csv'))).toThrow(`"gone.csv" isn't there.`);
});

it('mixes no rows of two versions of a file', () => {
  const path = file('people.csv', 'name\nAda\nEva\n');
  const bytes = fileBytes(path);
  // "name\n" takes up bytes 0 to 4, and a range that goes beyond the end is cut to it.
  expect(Buffer.from(bytes.subarray(5, 100)).toString()).toBe('Ada\nEva\n');
  // The new content has the same length as the old, so size alone can't give the change away.
  file('people.csv', 'name\nIda\nUte\n');
  expect(() => bytes.subarray(5, 100)).toThrow('"people.csv" was changed while it was read. Try again.');
});

it('numbers every row for those who refer to the file', () => {
  const rowsOf = (text: string, extension: string, maxRows?: number) => {
    const { columns, rows, truncated } = readIndexedRows(Buffer.from(text), extension, maxRows);
    // Failed rows have all columns too, in the same order.
    for (const { values } of rows) expect(Object.keys(values)).toEqual(columns);
    return { columns, rows: rows.map(({ row, values, parseError }) => [row, parseError ?? values]), truncated };
  };
  // The blank line between two rows keeps number 2, so that 4 stays row 3; those at the end are
  // dropped. The third cell of the first row has neither a name nor a column.
  expect(rowsOf('a,b\n1,2,3\n\n4\n,\n\n', '.csv')).toEqual({
    columns: ['a', 'b'],
    rows: [
      [1, { a: '1', b: '2' }],
      [2, { a: '', b: '' }],
      [3, { a: '4', b: '' }],
    ],
    truncated: false,
  });
  // A blank line between JSON records takes no number, so the bare 5 is row 2. It counts towards
  // the three rows wanted, and the fourth record only sets `truncated`.
  expect(rowsOf('{"a":1}\n\n5\n{"b":2}\n{"b":3}', '.jsonl', 3)).toEqual({
    columns: ['a', 'b'],
    rows: [
      [1, { a: '1', b: '' }],
      [2, 'not a JSON object'],
      [3, { a: '', b: '2' }],
    ],
    truncated: true,
  });
});
