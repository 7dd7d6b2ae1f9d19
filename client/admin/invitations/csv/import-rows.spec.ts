import { teammatesCsv } from '../../teammates/teammates-csv';
import { autoMapColumns } from './csv-columns';
import { csvText, parseCsvRows } from './csv-rows';
import { buildUsers, emailKeys, errorsIn, hasErrors, validateTeammateRows, withEdit } from './import-rows';

it.each([
  [
    'Email,First Name\r\nann@a.example,Ann\r\n',
    [
      ['Email', 'First Name'],
      ['ann@a.example', 'Ann'],
    ],
  ],
  [
    'a,"b, c",\n \n"say ""hi""",x',
    [
      ['a', 'b, c', ''],
      ['say "hi"', 'x'],
    ],
  ],
  [
    'Email;Title\nann@a.example;"Design, research; writing"',
    [
      ['Email', 'Title'],
      ['ann@a.example', 'Design, research; writing'],
    ],
  ],
  [
    '"Email";"City, Country"\nann@a.example;Lagos',
    [
      ['Email', 'City, Country'],
      ['ann@a.example', 'Lagos'],
    ],
  ],
  ['sep=;\r\nEmail\r\nann@a.example;x,y', [['Email'], ['ann@a.example', 'x,y']]],
  ['a b"c,d"e,f\n"open, to the end', [['a bc,de', 'f'], ['open, to the end']]],
])('reads the cells of %j', (text, rows) => {
  expect(parseCsvRows(text)).toEqual(rows);
});

it.each([
  ['UTF-8 with its mark', [0xef, 0xbb, 0xbf, 0x4a, 0xc3, 0xb6, 0x72, 0x67]],
  ['the code page of Windows', [0x4a, 0xf6, 0x72, 0x67]],
])('reads umlauts in %s', (_, bytes) => {
  expect(csvText(new Uint8Array(bytes).buffer)).toBe('Jörg');
});

it('finds columns by their usual names, and leaves a field to the first of them', () => {
  const headers = [' E-Mail ', 'first_name', 'Given Name', 'constructor', 'City'];
  expect([...autoMapColumns(headers)]).toEqual([
    [' E-Mail ', 'email'],
    ['first_name', 'firstName'],
    ['City', 'location'],
  ]);
});

it('takes the last of equal columns, skips what is empty, and undoes the guard against formulas', () => {
  const headers = ['Email', 'Nickname', 'Nickname', 'Location'];
  const rows = [
    ['ann@a.example', 'first', `'=HYPERLINK("x")`, `'s-Hertogenbosch`],
    ['', 'first'],
  ];
  expect(buildUsers(headers, rows, autoMapColumns(headers), true)).toEqual([
    {
      email: 'ann@a.example',
      nickname: '=HYPERLINK("x")',
      location: `'s-Hertogenbosch`,
      isGuestUser: true,
    },
    { email: '', isGuestUser: true },
  ]);
});

describe('the check of rows', () => {
  const existing = emailKeys([{ email: ' Mara@A.example ' }, {}]);
  const check = (...rows: Parameters<typeof validateTeammateRows>[0]) => validateTeammateRows(rows, existing);

  it('says all that is wrong with a person', () => {
    const [row] = check({
      email: 'mara@a.example',
      firstName: ' A ',
      nickname: 'x'.repeat(51),
      location: ' ',
    });
    expect(row?.errors).toEqual([
      { field: 'email', message: 'Email already exists in organization' },
      { field: 'First name', message: 'First name must be at least 2 characters' },
      { field: 'Nickname', message: 'Nickname must be at most 50 characters' },
    ]);
    expect(check({ email: '' }, { email: 'x' }).map((found) => errorsIn(found, 'email'))).toEqual([
      ['Email is required'],
      ['Email must be between 2 and 256 characters', 'Invalid email format'],
    ]);
  });

  it('marks both of two equal addresses until one of them is put right', () => {
    const rows = check({ email: 'ann@a.example' }, { email: 'ANN@a.example ' }, { email: 'ben@a.example' });
    expect(rows.map((row) => errorsIn(row, 'email'))).toEqual([
      ['Duplicate email in CSV'],
      ['Duplicate email in CSV'],
      [],
    ]);
    const edited = withEdit(rows, { row: 2, field: 'email', value: 'anna@a.example' }, existing);
    expect(edited.some(hasErrors)).toBe(false);
  });
});

it('gives back what an export has guarded against spreadsheets', () => {
  const ann = {
    id: 'a',
    userType: 'Internal',
    email: 'ann@a.example',
    nickname: '=HYPERLINK("x", 1)',
    jobTitle: `'=1+1`,
    location: `'s-Hertogenbosch;=cmd|x;'+1;'s`,
  } as const;
  const [headers = [], ...rows] = parseCsvRows(teammatesCsv([ann]));
  expect(buildUsers(headers, rows, autoMapColumns(headers), false)).toEqual([
    { email: ann.email, nickname: ann.nickname, jobTitle: ann.jobTitle, location: ann.location },
  ]);
});
