import { PaletteHexes, RAW_OPTION, ThemeVariableRow, isRowChanged, opacityText } from './theme-variable-rows';

/** Makes a name for files and mixins. */
export function themeSlug(name: string): string {
  const slug = name
    .toLowerCase()
    .replace(/[^a-z\d]+/g, '-')
    .replace(/^-|-$/g, '');
  return slug || 'custom-theme';
}

/**
 * The style source of a theme. `base` is a family with its mode, such as "magpie-light". Only what differs from it is
 * written.
 */
export function buildThemeScss(
  name: string,
  base: string,
  rows: readonly ThemeVariableRow[],
  hexes: PaletteHexes,
): string {
  const label = name.trim().replace(/[\\']/g, '\\$&');
  const changed = rows.filter((row) => isRowChanged(row, hexes));
  const overrides = changed.flatMap((row, index) => [
    ...(row.group === changed[index - 1]?.group ? [] : ['', `  // ${row.group}`]),
    `  ${row.cssVar}: ${scssValue(row)};`,
  ]);
  return [
    `@use '../themes';`,
    `@use '../colors';`,
    `@use '${base}' as base;`,
    '',
    `@mixin ${themeSlug(name)}-theme {`,
    `  @include base.${base}-theme;`,
    `  --theme-label: '${label}';`,
    ...(overrides.length ? overrides : ['', `  // No overrides — identical to ${base}.`]),
    '}',
    '',
  ].join('\n');
}

function scssValue({ value }: ThemeVariableRow): string {
  if ('px' in value) {
    return `${value.px}px`;
  }
  const { paletteName, opacity, raw } = value.color;
  if (paletteName === RAW_OPTION) {
    return raw;
  }
  return opacity < 1
    ? `#{themes.hex-to-rgba(colors.$${paletteName}, ${opacityText(opacity)})}`
    : `#{colors.$${paletteName}}`;
}
