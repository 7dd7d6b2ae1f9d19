import { ThemeVariable } from '@client/ui-kit/theme/theme-rules';

import { parseColor, parseLength, valuesEqual } from './css-values';

/** The choice in place of a palette colour that takes any other value. */
export const RAW_OPTION = '__raw__';

export interface RowColor {
  readonly paletteName: string;
  readonly opacity: number;
  /** A value that is used as it stands. */
  readonly raw: string;
}

/** One variable of a theme, as the playground edits it. */
export interface ThemeVariableRow {
  readonly cssVar: string;
  readonly group: string;
  readonly label: string;
  readonly value: { readonly color: RowColor } | { readonly px: number };
  /** Whether the theme gives the variable another value than the default family does. */
  readonly overriddenFromBase: boolean;
  readonly sourceValue: string;
}

/** The colours of the palette by their names, in its order. */
export type PaletteHexes = ReadonlyMap<string, string>;

const GROUPS: readonly (readonly [RegExp, string])[] = [
  [/-layer/, 'Shadows'],
  [/^--scheme-/, 'Avatar Schemes'],
  [/^--color-preset-/, 'Presets'],
  [/^--color-text-/, 'Text'],
  [/^--color-icon-/, 'Icon'],
  [/^--color-surface-/, 'Surface'],
  [/^--color-background-/, 'Background'],
  [/^--color-button-overlay-/, 'Button Overlay'],
  [/^--color-button-/, 'Button'],
  [/^--color-border-|-border$/, 'Border'],
  [/^--color-input-/, 'Input'],
  [/^--color-loader-/, 'Loader'],
];

export const variableGroup = (cssVar: string): string =>
  GROUPS.find(([pattern]) => pattern.test(cssVar))?.[1] ?? 'Other';

export const variableLabel = (cssVar: string): string =>
  cssVar
    .replace(/^--(color-)?/, '')
    .split('-')
    .filter(Boolean)
    .map((word) => word.charAt(0).toUpperCase() + word.slice(1))
    .join(' ');

export function deriveRows(
  variables: readonly ThemeVariable[],
  reference: readonly ThemeVariable[],
  hexes: PaletteHexes,
): readonly ThemeVariableRow[] {
  const usual = new Map(reference.map(({ cssVar, value }) => [cssVar, value]));
  const names = new Map<string, string>();
  for (const [name, hex] of hexes) {
    const rgb = parseColor(hex)?.rgb;
    if (rgb !== undefined && !names.has(rgb)) {
      names.set(rgb, name);
    }
  }
  return variables.map(({ cssVar, value }) => ({
    cssVar,
    group: variableGroup(cssVar),
    label: variableLabel(cssVar),
    value: classified(value, names),
    overriddenFromBase: usual.get(cssVar) !== value,
    sourceValue: value,
  }));
}

function classified(value: string, names: ReadonlyMap<string, string>): ThemeVariableRow['value'] {
  const color = parseColor(value);
  const paletteName = color && names.get(color.rgb);
  if (paletteName) {
    return { color: { paletteName, opacity: Math.min(1, Math.max(0, color.alpha)), raw: value } };
  }
  const px = color ? undefined : parseLength(value);
  return px === undefined ? { color: { paletteName: RAW_OPTION, opacity: 1, raw: value } } : { px };
}

/** An opacity in its shortest form, with two decimals at most. */
export const opacityText = (opacity: number): string => String(Math.round(opacity * 100) / 100);

/** The value that the row gives its variable. */
export function renderRowValue({ value }: ThemeVariableRow, hexes: PaletteHexes): string {
  if ('px' in value) {
    return `${value.px}px`;
  }
  const { paletteName, opacity, raw } = value.color;
  const hex = hexes.get(paletteName) ?? raw;
  const color = paletteName !== RAW_OPTION && opacity < 1 ? parseColor(hex) : undefined;
  return color ? `rgba(${color.rgb}, ${opacityText(opacity)})` : hex;
}

export const isRowChanged = (row: ThemeVariableRow, hexes: PaletteHexes): boolean =>
  !valuesEqual(renderRowValue(row, hexes), row.sourceValue);

export interface RowFilter {
  readonly text: string;
  readonly overriddenOnly: boolean;
}

/** The rows that pass the filter, by group, in the order in which the groups first appear. */
export function sectionsOf(rows: readonly ThemeVariableRow[], { text, overriddenOnly }: RowFilter) {
  const wanted = text.trim().toLowerCase();
  const shown = rows.filter(
    ({ cssVar, label, overriddenFromBase }) =>
      (overriddenFromBase || !overriddenOnly) &&
      [cssVar, label].some((name) => name.toLowerCase().includes(wanted)),
  );
  return [...Map.groupBy(shown, ({ group }) => group)].map(([name, ofGroup]) => ({ name, rows: ofGroup }));
}
