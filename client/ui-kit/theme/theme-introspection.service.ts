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
  private styleRules: StyleRuleSnapshot[] = [];
  private metadataRules: StyleRuleSnapshot[] = [];

  /** The style sheet doesn't hold up the first paint: themes are known once the page has loaded. */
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
    if (this.styleRules.length) {
      return this.styleRules;
    }
    const rules = this.readRules((style) =>
      Array.from(style, (name) => ({ name, value: style.getPropertyValue(name) })),
    );
    if (this.document.readyState === 'complete') {
      this.styleRules = rules;
    }
    return rules;
  }

  /** Only what tells the themes apart: a cheap look at every rule while the client starts. */
  getThemeMetadataRules(): StyleRuleSnapshot[] {
    if (this.metadataRules.length) {
      return this.metadataRules;
    }
    const rules = this.readRules((style) =>
      THEME_METADATA_VARS.map((name) => ({ name, value: style.getPropertyValue(name) })).filter(
        ({ value }) => value,
      ),
    ).filter(({ declarations }) => declarations.length);
    if (this.document.readyState === 'complete') {
      this.metadataRules = rules;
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

/** None for a sheet of another origin, whose rules the browser keeps to itself. */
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
