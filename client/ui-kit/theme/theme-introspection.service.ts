import { DOCUMENT, DestroyRef, Service, computed, inject, signal } from '@angular/core';

import {
  EffectiveThemeMode,
  PaletteColor,
  StyleRuleSnapshot,
  THEME_METADATA_VARS,
  ThemeDefinition,
  ThemeVariable,
  extractPalette,
  extractThemeVariables,
  extractThemes,
} from './theme-rules';

/** The themes, palette and theme variables that the global style sheet defines. */
@Service()
export class ThemeIntrospectionService {
  private readonly document = inject(DOCUMENT);
  private readonly rules = new Map<string, StyleRuleSnapshot[]>();

  /**
   * Grows when the page has loaded: the style sheet doesn't block the first paint, so the themes may be known
   * only then.
   */
  readonly revision = signal(0);

  readonly themes = computed(() => {
    this.revision();
    return this.getThemes();
  });

  readonly palette = computed(() => {
    this.revision();
    return this.getPalette();
  });

  constructor() {
    const view = this.document.defaultView;
    if (view && this.document.readyState !== 'complete') {
      const onLoad = () => this.revision.update((revision) => revision + 1);
      view.addEventListener('load', onLoad, { once: true });
      inject(DestroyRef).onDestroy(() => view.removeEventListener('load', onLoad));
    }
  }

  getThemes(): ThemeDefinition[] {
    return extractThemes(this.getThemeMetadataRules());
  }

  getPalette(): PaletteColor[] {
    return extractPalette(this.getStyleRules());
  }

  getThemeVariables(themeId: string): ThemeVariable[] {
    return extractThemeVariables(this.getStyleRules(), themeId);
  }

  resolveThemeId(family: string, mode: EffectiveThemeMode): string | undefined {
    return this.getThemes().find((theme) => theme.family === family && theme.mode === mode)?.id;
  }

  getStyleRules(): StyleRuleSnapshot[] {
    return this.kept('all', () =>
      this.readRules((style) => Array.from(style, (name) => ({ name, value: style.getPropertyValue(name) }))),
    );
  }

  /** Reads only what identifies a theme, because this runs over every rule while the client starts. */
  getThemeMetadataRules(): StyleRuleSnapshot[] {
    return this.kept('metadata', () =>
      this.readRules((style) =>
        THEME_METADATA_VARS.map((name) => ({ name, value: style.getPropertyValue(name) })).filter(
          ({ value }) => value,
        ),
      ).filter(({ declarations }) => declarations.length),
    );
  }

  /** Keeps the result only once the page has loaded; before that, later style sheets may add more. */
  private kept(kind: 'all' | 'metadata', read: () => StyleRuleSnapshot[]): StyleRuleSnapshot[] {
    const rules = this.rules.get(kind) ?? read();
    if (rules.length && this.document.readyState === 'complete') {
      this.rules.set(kind, rules);
    }
    return rules;
  }

  private readRules(
    read: (style: CSSStyleDeclaration) => StyleRuleSnapshot['declarations'],
  ): StyleRuleSnapshot[] {
    return Array.from(this.document.styleSheets)
      .flatMap(topLevelRules)
      .filter(isStyleRule)
      .map(({ selectorText, style }) => ({ selectorText, declarations: read(style) }));
  }
}

/**
 * The rules of a style sheet; empty if it comes from another origin, since browsers don't let scripts read
 * it.
 */
function topLevelRules(sheet: CSSStyleSheet): CSSRule[] {
  try {
    return Array.from(sheet.cssRules);
  } catch {
    return [];
  }
}

function isStyleRule(rule: CSSRule): rule is CSSStyleRule {
  return 'selectorText' in rule && 'style' in rule;
}
