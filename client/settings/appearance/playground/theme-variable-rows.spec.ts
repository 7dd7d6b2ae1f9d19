/*
 * Follows the variables of a theme from their CSS text through rows, edits and filters to the
 * exported SCSS. Most tests share `rows`, which are derived once from five small variables. Edits
 * make new rows, so the tests don't affect each other.
 */
import { parseColor, parseLength, valuesEqual } from './css-values';
import { buildThemeScss, themeSlug } from './theme-scss';
import {
  RAW_OPTION,
  RowColor,
  ThemeVariableRow,
  deriveRows,
  isRowChanged,
  renderRowValue,
  sectionsOf,
  variableGroup,
  variableLabel,
} from './theme-variable-rows';

/**
 * G300 is 58, 170, 35 in hex. N000 and N001 are the same white, of which the first one wins. R000
 * is a name that `parseColor` doesn't read, so no value is ever matched to it.
 */
const hexes = new Map([
  ['G300', '#3aaa23'],
  ['N000', '#fff'],
  ['N001', '#ffffff'],
  ['R000', 'snow'],
]);
/**
 * In order: a palette colour with opacity, one in other spelling, a reference, a length without
 * unit, and a colour name.
 */
const variables = Object.entries({
  '--color-text-primary': 'rgba(58, 170, 35, .3)',
  '--color-surface-flat': '#FFFFFF',
  '--brand-text': 'var(--color-text-primary)',
  '--button-layer-1-blur': '0',
  '--color-text-link': 'snow',
}).map(([cssVar, value]) => ({ cssVar, value }));
/**
 * The reference lacks the first variable, so that row alone counts as overridden.
 */
const rows = deriveRows(variables, variables.slice(1), hexes);

/** The row after its colour was edited. */
const edited = (row: ThemeVariableRow | undefined, color: Partial<RowColor>): ThemeVariableRow => {
  // Also catches the `undefined` that destructuring gives for an absent row.
  if (!row || !('color' in row.value)) {
    throw new Error('This row has no colour.');
  }
  return { ...row, value: { color: { ...row.value.color, ...color } } };
};

// Short hex digits are doubled, so `#aBc` is aa, bb, cc. An unreadable opacity counts as 1, but an
// unreadable channel rejects the whole value.
it.each([
  ['#aBc', { rgb: '170, 187, 204', alpha: 1 }],
  [' rgb(1 2 3 / 50%) ', { rgb: '1, 2, 3', alpha: 50 }],
  ['RGBA(1, 2, 3, x)', { rgb: '1, 2, 3', alpha: 1 }],
  ['rgb(1, 2)', undefined],
  ['rgb(none, 2, 3)', undefined],
  ['#12345678', undefined],
  ['snow', undefined],
])('reads %s as a colour or not', (text, color) => expect(parseColor(text)).toEqual(color));

it('reads lengths, and compares values however they are written', () => {
  // A point needs a digit after it, and only zero may go without its unit.
  expect(['-1.5px', '0', '1.px', '5', '2em'].map(parseLength)).toEqual([-1.5, 0, ...Array(3)]);
  // The opacities differ by 0.001, which is within the tolerance of 0.005.
  expect(valuesEqual('#fff', 'rgba(255,255,255,.999)')).toBe(true);
  expect(valuesEqual('0', '0px')).toBe(true);
  expect(valuesEqual('Snow', ' snow')).toBe(true);
  expect(valuesEqual('#fff', 'snow')).toBe(false);
});

it('names variables, and puts each in the first group that fits', () => {
  expect(['--color-text-primary', '--brand-background'].map(variableLabel)).toEqual([
    'Text Primary',
    'Brand Background',
  ]);
  // The order of the patterns decides: `-layer` comes before text, and the ending `-border` before
  // input.
  expect(
    ['--color-button-overlay-hover', '--color-input-border', '--color-text-layer-1', '--brand-text'].map(
      variableGroup,
    ),
  ).toEqual(['Button Overlay', 'Border', 'Shadows', 'Other']);
});

it('finds the palette colour of a value, and leaves what was not edited unchanged', () => {
  expect(rows.map(({ value }) => ('px' in value ? value.px : value.color.paletteName))).toEqual([
    'G300',
    'N000',
    RAW_OPTION,
    0,
    RAW_OPTION,
  ]);
  // Rendering changes the spelling, such as `0` to `0px`, yet this must not count as an edit.
  expect(rows.some((row) => isRowChanged(row, hexes))).toBe(false);
  expect(rows.map(({ overriddenFromBase }) => overriddenFromBase)).toEqual([
    true,
    false,
    false,
    false,
    false,
  ]);
});

it('gives an edited variable its value', () => {
  const [text, surface] = rows;
  expect(renderRowValue(edited(text, { opacity: 0.351 }), hexes)).toBe('rgba(58, 170, 35, 0.35)');
  // `snow` can't be split into channels, so the opacity is dropped.
  expect(renderRowValue(edited(surface, { paletteName: 'R000', opacity: 0.5 }), hexes)).toBe('snow');
  expect(renderRowValue(edited(surface, { paletteName: RAW_OPTION, raw: 'red' }), hexes)).toBe('red');
});

it('filters by name, and keeps the groups in order', () => {
  const names = (text: string, overriddenOnly = false) =>
    sectionsOf(rows, { text, overriddenOnly }).map((section) => [section.name, section.rows.length]);
  // Text has two rows, the first and the last variable, and stands where the first of them was.
  expect(names('')).toEqual([
    ['Text', 2],
    ['Surface', 1],
    ['Other', 1],
    ['Shadows', 1],
  ]);
  // Matches the label "Text Primary"; the variable's own name has hyphens in place of the space.
  expect(names(' text PRI')).toEqual([['Text', 1]]);
  expect(names('', true)).toEqual([['Text', 1]]);
});

it('exports only what was changed', () => {
  const [text, surface, ...others] = rows;
  const changed = [edited(text, { opacity: 0.35 }), edited(surface, { paletteName: 'G300' }), ...others];
  // The quote and the backslash are escaped in the label, while the mixin's name turns them into
  // hyphens and loses those at its ends.
  expect(buildThemeScss(" Ann's \\ ", 'magpie-light', changed, hexes)).toBe(`@use '../themes';
@use '../colors';
@use 'magpie-light' as base;

@mixin ann-s-theme {
  @include base.magpie-light-theme;
  --theme-label: 'Ann\\'s \\\\';

  // Text
  --color-text-primary: #{themes.hex-to-rgba(colors.$G300, 0.35)};

  // Surface
  --color-surface-flat: #{colors.$G300};
}
`);
  // A name without letters or digits stays as the label, though its slug is empty and gets
  // replaced.
  expect(buildThemeScss('!', 'jay-dark', rows, hexes)).toContain(`  --theme-label: '!';

  // No overrides — identical to jay-dark.
}
`);
  expect(themeSlug('!')).toBe('custom-theme');
});
