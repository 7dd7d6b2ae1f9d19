/** What can be told about themes from the style rules of the page. */

export type EffectiveThemeMode = 'light' | 'dark';

export const THEME_LABEL_VAR = '--theme-label';
export const THEME_SWATCH_VAR = '--theme-swatch';
export const THEME_FAMILY_VAR = '--theme-family';
export const THEME_MODE_VAR = '--theme-mode';
const SURFACE_BACKGROUND_VAR = '--color-surface-background';

const THEME_VARS = [THEME_LABEL_VAR, THEME_SWATCH_VAR, THEME_FAMILY_VAR, THEME_MODE_VAR];
export const THEME_METADATA_VARS = [...THEME_VARS, SURFACE_BACKGROUND_VAR];

export const BASE_LIGHT_CLASS = 'theme-base-light';
export const BASE_DARK_CLASS = 'theme-base-dark';
/** The default family's two classes, which also serve whenever no theme matches. */
export const DEFAULT_THEME_IDS = ['sunshine', 'moonshine'] as const;

const PALETTE_SELECTOR = /^\.bg-color-(.+)$/;
const SINGLE_CLASS = /^\.([\w-]+)$/;

export interface StyleRuleSnapshot {
  selectorText: string;
  declarations: { name: string; value: string }[];
}

export interface ThemeDefinition {
  /** The theme's class name. */
  id: string;
  name: string;
  mainColor: string;
  swatchColor: string;
  family: string;
  mode: EffectiveThemeMode;
}

export interface PaletteColor {
  name: string;
  hex: string;
}

export interface ThemeVariable {
  cssVar: string;
  value: string;
}

type VariablesByClass = Map<string, Map<string, string>>;

export function extractThemes(rules: readonly StyleRuleSnapshot[]): ThemeDefinition[] {
  const classes = variablesByClass(rules);
  const themes: ThemeDefinition[] = [];
  for (const [id, variables] of classes) {
    const name = unquote(variables.get(THEME_LABEL_VAR) ?? '');
    if (id === BASE_LIGHT_CLASS || id === BASE_DARK_CLASS || !name.trim()) {
      continue;
    }
    const mode = modeOf(variables);
    const base = classes.get(baseClass(mode));
    const read = (cssVar: string) => unquote(variables.get(cssVar) || base?.get(cssVar) || '');
    const mainColor = read(SURFACE_BACKGROUND_VAR);
    themes.push({
      id,
      name,
      mainColor,
      swatchColor: read(THEME_SWATCH_VAR) || mainColor,
      family: read(THEME_FAMILY_VAR) || id,
      mode,
    });
  }
  return themes;
}

/** The colours of the palette. If a name occurs twice, the first rule wins. */
export function extractPalette(rules: readonly StyleRuleSnapshot[]): PaletteColor[] {
  const palette = new Map<string, string>();
  for (const { selectorText, declarations } of rules) {
    const name = PALETTE_SELECTOR.exec(selectorText)?.[1];
    const color = name && declarations.find((entry) => entry.name === 'background-color')?.value.trim();
    if (name && color && !palette.has(name)) {
      palette.set(name, color);
    }
  }
  return Array.from(palette, ([name, hex]) => ({ name, hex }));
}

/** The variables of a theme: those of its base that it doesn't change, then its own. */
export function extractThemeVariables(rules: readonly StyleRuleSnapshot[], themeId: string): ThemeVariable[] {
  const classes = variablesByClass(rules);
  const own = classes.get(themeId);
  if (!own || themeId === BASE_LIGHT_CLASS || themeId === BASE_DARK_CLASS) {
    return [];
  }
  const all = new Map(classes.get(baseClass(modeOf(own))));
  for (const [cssVar, value] of own) {
    setLast(all, cssVar, value);
  }
  return Array.from(all, ([cssVar, value]) => ({ cssVar, value })).filter(
    ({ cssVar }) => !THEME_VARS.includes(cssVar),
  );
}

export function unquote(text: string): string {
  const trimmed = text.trim();
  const quote = trimmed[0];
  return trimmed.length > 1 && (quote === "'" || quote === '"') && trimmed.endsWith(quote)
    ? trimmed.slice(1, -1)
    : trimmed;
}

/**
 * Collects variables by theme class. A rule belongs to the first selector in its list that consists of a
 * single class.
 */
function variablesByClass(rules: readonly StyleRuleSnapshot[]): VariablesByClass {
  const classes: VariablesByClass = new Map();
  for (const { selectorText, declarations } of rules) {
    const className = selectorText
      .split(',')
      .map((selector) => SINGLE_CLASS.exec(selector.trim())?.[1])
      .find(Boolean);
    const custom = className ? declarations.filter(({ name }) => name.startsWith('--')) : [];
    if (!className || !custom.length) {
      continue;
    }
    const variables = classes.get(className) ?? new Map<string, string>();
    classes.set(className, variables);
    for (const { name, value } of custom) {
      setLast(variables, name, value.trim());
    }
  }
  return classes;
}

function setLast(variables: Map<string, string>, name: string, value: string): void {
  variables.delete(name);
  variables.set(name, value);
}

function modeOf(variables: ReadonlyMap<string, string>): EffectiveThemeMode {
  return unquote(variables.get(THEME_MODE_VAR) ?? '') === 'dark' ? 'dark' : 'light';
}

function baseClass(mode: EffectiveThemeMode): string {
  return mode === 'dark' ? BASE_DARK_CLASS : BASE_LIGHT_CLASS;
}
