import { DEFAULT_THEME_IDS, EffectiveThemeMode, ThemeDefinition } from '@client/ui-kit/theme/theme-rules';

/** The themes to choose from. Where other families are switched off, only the default one is left. */
export function visibleThemes(
  themes: readonly ThemeDefinition[],
  hasAllFamilies: boolean,
): readonly ThemeDefinition[] {
  return hasAllFamilies ? themes : themes.filter(({ id }) => DEFAULT_THEME_IDS.some((one) => one === id));
}

/** One theme for each family: that of the mode, if the family has it. */
export function themeOfEachFamily(
  themes: readonly ThemeDefinition[],
  mode: EffectiveThemeMode,
): readonly ThemeDefinition[] {
  const families = Map.groupBy(themes, ({ family }) => family);
  return [...families.values()].flatMap((all) => all.find((theme) => theme.mode === mode) ?? all[0] ?? []);
}
