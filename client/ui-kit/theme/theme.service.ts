import { DOCUMENT, DestroyRef, Service, computed, effect, inject, signal, untracked } from '@angular/core';

import { EmbeddedPage } from '@client/core/environment/embedded-page';
import { Port } from '@client/core/features/port';
import { embedPopupContext } from '@client/core/session/auth-context';
import { BrowserStorageService } from '@client/core/storage/browser-storage.service';

import { ThemeIntrospectionService } from './theme-introspection.service';
import { DEFAULT_THEME_IDS, EffectiveThemeMode } from './theme-rules';

/** A family id in lower case, as the style sheet names it. */
export type ThemeFamily = string;
export type ThemeMode = EffectiveThemeMode | 'system';

/** Saves a person's choice on the server. The part that owns their settings registers it. */
export interface ThemePersistenceHook {
  /** The org that this window shows. */
  currentOrgId(): string | undefined;
  saveThemeForCurrentOrg(family: ThemeFamily, mode: ThemeMode): Promise<unknown>;
  saveThemeForAllOrgs(family: ThemeFamily, mode: ThemeMode): Promise<unknown>;
}

/** The state that the editor of custom themes needs when it is opened again. */
export type CustomThemeDraft = unknown;

const DEFAULT_FAMILY = 'magpie';
const FAMILY_KEY = 'theme-family';
const MODE_KEY = 'theme-mode';
/** The key for the org in which the stored theme was chosen. */
const ORG_KEY = 'theme-org';
/** Older clients, and pages that embed this one, store the class of a theme under this key. */
const LEGACY_KEY = 'theme';
const STORED_KEYS = [FAMILY_KEY, MODE_KEY, LEGACY_KEY].map((key) => BrowserStorageService.getStorageKey(key));
/** Ids come from the storage and from host pages, and `classList` throws for an invalid one. */
const CLASS_NAME = /^[\w-]+$/;

/** Decides which one theme class the page's body carries. */
@Service()
export class ThemeService {
  private readonly introspection = inject(ThemeIntrospectionService);
  private readonly document = inject(DOCUMENT);
  private readonly destroyRef = inject(DestroyRef);
  /** There the site around the page decides how it looks, and the person's own choice is left alone. */
  private readonly isEmbedded = inject(EmbeddedPage);

  private readonly chosenFamily = signal<ThemeFamily>(DEFAULT_FAMILY);
  private readonly chosenMode = signal<ThemeMode>('light');
  private readonly bodyClass = signal<string>(DEFAULT_THEME_IDS[0]);
  private readonly systemPrefersDark = signal(false);
  private readonly hasCustomTheme = signal(false);

  readonly family = this.chosenFamily.asReadonly();
  readonly mode = this.chosenMode.asReadonly();
  /** The theme class that is on the body. */
  readonly theme = this.bodyClass.asReadonly();
  readonly customThemeActive = this.hasCustomTheme.asReadonly();

  readonly effectiveMode = computed<EffectiveThemeMode>(() => {
    const mode = this.mode();
    return mode === 'system' ? (this.systemPrefersDark() ? 'dark' : 'light') : mode;
  });
  readonly isDark = computed(() => this.effectiveMode() === 'dark');
  readonly neutralClass = computed(() => DEFAULT_THEME_IDS[this.isDark() ? 1 : 0]);

  private forcedFamily: ThemeFamily | undefined;
  private customThemeKeys: string[] = [];
  private customThemeDraft: CustomThemeDraft;
  /** A class that was requested before the themes were known. */
  private unresolvedThemeId: string | undefined;
  private readonly persistence = new Port<ThemePersistenceHook>();

  constructor() {
    this.watchSystemPreference();
    const fragmentTheme = this.themeOfEmbedFragment();
    if (fragmentTheme) {
      this.choose(DEFAULT_FAMILY, modeOfDefaultTheme(fragmentTheme));
    } else {
      this.restoreFromStorage();
    }
    this.watchStorage();
    effect(() => {
      if (this.introspection.themes().length) {
        untracked(() => this.onThemesKnown());
      }
    });
  }

  setFamily(family: ThemeFamily): void {
    this.clearCustomTheme();
    this.choose(family, this.mode());
    this.persistRemote();
  }

  setMode(mode: ThemeMode): void {
    this.clearCustomTheme();
    this.choose(this.family(), mode);
    this.persistRemote();
  }

  toggleTheme(): void {
    this.setMode(this.isDark() ? 'light' : 'dark');
  }

  /** Sets the family of pages that look the same for everybody. The person's own choice is kept. */
  forceFamily(family?: ThemeFamily): void {
    this.forcedFamily = family;
    this.applyResolvedTheme();
  }

  /** Selects a theme by its class. */
  setTheme(themeId: string): void {
    this.clearCustomTheme();
    const themes = this.introspection.themes();
    const theme = themes.find(({ id }) => id === themeId);
    if (isDefaultTheme(themeId)) {
      this.choose(DEFAULT_FAMILY, modeOfDefaultTheme(themeId));
    } else if (theme) {
      this.choose(theme.family, theme.mode);
    } else if (themes.length || !CLASS_NAME.test(themeId)) {
      this.choose(DEFAULT_FAMILY, 'light');
    } else {
      this.unresolvedThemeId = themeId;
      this.applyThemeClass(themeId);
    }
  }

  registerPersistence(persistence: ThemePersistenceHook): void {
    if (!this.isEmbedded) {
      this.persistence.register(persistence);
    }
  }

  applyFromServer(family: ThemeFamily, mode: ThemeMode): void {
    if (!this.isEmbedded) {
      this.clearCustomTheme();
      this.choose(family, mode);
    }
  }

  /** Applies the theme of older clients for people whose settings on the server name none. */
  applyLegacyGlobalTheme(): void {
    const theme = BrowserStorageService.getLocalStorageItem(LEGACY_KEY);
    this.applyFromServer(DEFAULT_FAMILY, theme === DEFAULT_THEME_IDS[1] ? 'dark' : 'light');
  }

  /** Failures are reported by the hook. */
  async applyToAllOrgs(): Promise<void> {
    await this.persistence.now?.saveThemeForAllOrgs(this.family(), this.mode()).catch(() => undefined);
  }

  /** Sets variables on top of the theme until another theme is chosen. */
  applyCustomTheme(variables: Readonly<Record<string, string>>, draft?: CustomThemeDraft): void {
    this.clearCustomTheme();
    for (const [cssVar, value] of Object.entries(variables)) {
      this.document.body.style.setProperty(cssVar, value);
    }
    this.customThemeKeys = Object.keys(variables);
    this.customThemeDraft = draft;
    this.hasCustomTheme.set(true);
  }

  clearCustomTheme(): void {
    for (const cssVar of this.customThemeKeys) {
      this.document.body.style.removeProperty(cssVar);
    }
    this.customThemeKeys = [];
    this.customThemeDraft = undefined;
    this.hasCustomTheme.set(false);
  }

  getCustomThemeDraft(): CustomThemeDraft {
    return this.customThemeDraft;
  }

  private choose(family: ThemeFamily, mode: ThemeMode): void {
    this.unresolvedThemeId = undefined;
    this.chosenFamily.set(family);
    this.chosenMode.set(mode);
    this.applyResolvedTheme();
  }

  private applyResolvedTheme(): void {
    this.applyThemeClass(this.resolveThemeClass());
  }

  private resolveThemeClass(): string {
    const family = this.forcedFamily ?? this.family();
    return this.introspection.resolveThemeId(family, this.effectiveMode()) ?? this.neutralClass();
  }

  private applyThemeClass(themeClass: string): void {
    const { body, documentElement } = this.document;
    if (this.theme() !== themeClass) {
      body.classList.remove(this.theme());
    }
    body.classList.add(themeClass);
    documentElement.style.colorScheme = this.effectiveMode();
    this.bodyClass.set(themeClass);
    if (!this.forcedFamily) {
      store(ORG_KEY, this.persistence.now?.currentOrgId() ?? '');
      store(FAMILY_KEY, this.family());
      store(MODE_KEY, this.mode());
    }
  }

  private persistRemote(): void {
    this.persistence.now?.saveThemeForCurrentOrg(this.family(), this.mode()).catch(() => undefined);
  }

  private restoreFromStorage(): void {
    const mode = BrowserStorageService.getLocalStorageItem(MODE_KEY);
    const legacyTheme = BrowserStorageService.getLocalStorageItem(LEGACY_KEY);
    if (mode) {
      const family = BrowserStorageService.getLocalStorageItem(FAMILY_KEY);
      this.choose(family || DEFAULT_FAMILY, normalizeMode(mode));
    } else if (legacyTheme) {
      this.setTheme(legacyTheme);
    } else {
      this.applyResolvedTheme();
    }
  }

  /** A page that embeds the client can name its theme in the address. */
  private themeOfEmbedFragment(): string | undefined {
    const { hash } = this.document.location;
    const theme = this.isEmbedded && new URLSearchParams(hash.slice(1)).get('theme');
    return theme && isDefaultTheme(theme) ? theme : undefined;
  }

  private onThemesKnown(): void {
    if (this.customThemeActive()) {
      return;
    }
    if (this.unresolvedThemeId) {
      this.setTheme(this.unresolvedThemeId);
    } else if (this.resolveThemeClass() !== this.theme()) {
      this.applyResolvedTheme();
    }
  }

  private watchSystemPreference(): void {
    const query = this.document.defaultView?.matchMedia?.('(prefers-color-scheme: dark)');
    if (!query) {
      return;
    }
    this.systemPrefersDark.set(query.matches);
    const onChange = ({ matches }: MediaQueryListEvent) => {
      this.systemPrefersDark.set(matches);
      if (this.mode() === 'system') {
        this.applyResolvedTheme();
      }
    };
    query.addEventListener('change', onChange);
    this.destroyRef.onDestroy(() => query.removeEventListener('change', onChange));
  }

  /** Another window of the client chose a theme. Each org has its own. */
  private watchStorage(): void {
    const view = this.document.defaultView;
    if (this.isEmbedded || embedPopupContext(new URLSearchParams(view?.location.search))) {
      return;
    }
    const onStorage = ({ key }: StorageEvent) => {
      const [own = '', stored] = [
        this.persistence.now?.currentOrgId(),
        BrowserStorageService.getLocalStorageItem(ORG_KEY),
      ];
      if (key && STORED_KEYS.includes(key) && (!own || !stored || own === stored)) {
        this.clearCustomTheme();
        this.restoreFromStorage();
      }
    };
    view?.addEventListener('storage', onStorage);
    this.destroyRef.onDestroy(() => view?.removeEventListener('storage', onStorage));
  }
}

/** Stores a value only if it has changed; otherwise two windows would answer each other's events for ever. */
function store(key: string, value: string): void {
  if (BrowserStorageService.getLocalStorageItem(key) !== value) {
    BrowserStorageService.setLocalStorageItem(key, value);
  }
}

function normalizeMode(mode: string): ThemeMode {
  return mode === 'dark' || mode === 'system' ? mode : 'light';
}

function isDefaultTheme(themeId: string): boolean {
  return DEFAULT_THEME_IDS.some((id) => id === themeId);
}

function modeOfDefaultTheme(themeId: string): EffectiveThemeMode {
  return themeId === DEFAULT_THEME_IDS[1] ? 'dark' : 'light';
}
