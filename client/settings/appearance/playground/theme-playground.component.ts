import { Component, computed, inject, linkedSignal, signal } from '@angular/core';
import { FormsModule } from '@angular/forms';

import { DownloadUtils } from '@client/core/files/download-utils';
import { FeatureFlag } from '@client/core/flags/feature-flag';
import { LaunchDarklyFacade } from '@client/core/flags/launch-darkly.facade';
import { ButtonComponent } from '@client/ui-kit/button/button.component';
import { DialogService } from '@client/ui-kit/dialog/dialog.service';
import { displacedForm } from '@client/ui-kit/dialog/displaced-form';
import { InputFieldDirective } from '@client/ui-kit/field/input-field.directive';
import { Search } from '@client/ui-kit/icons';
import { LoadStateComponent } from '@client/ui-kit/loader/load-state.component';
import { InViewportDirective } from '@client/ui-kit/scroll/in-viewport.directive';
import { SelectComponent } from '@client/ui-kit/select/select.component';
import { Tab, TabGroupComponent } from '@client/ui-kit/tabs/tab-group.component';
import { ThemeIntrospectionService } from '@client/ui-kit/theme/theme-introspection.service';
import { DEFAULT_THEME_IDS, EffectiveThemeMode } from '@client/ui-kit/theme/theme-rules';
import { ThemeFamily, ThemeService } from '@client/ui-kit/theme/theme.service';

import { themeOfEachFamily, visibleThemes } from '../theme-choices';
import { ThemeNameDialogComponent } from './theme-name-dialog.component';
import { buildThemeScss, themeSlug } from './theme-scss';
import { PaletteOption, ThemeVariableComponent } from './theme-variable.component';
import {
  RAW_OPTION,
  ThemeVariableRow,
  deriveRows,
  isRowChanged,
  renderRowValue,
  sectionsOf,
} from './theme-variable-rows';

const MODES: readonly Tab[] = [
  { label: 'Light', alias: 'light' },
  { label: 'Dark', alias: 'dark' },
];

/** The hues by the letters at the start of a palette colour's name. */
const HUES: Readonly<Record<string, string>> = {
  N: 'Neutral',
  B: 'Blue',
  G: 'Green',
  T: 'Teal',
  Y: 'Yellow',
  O: 'Orange',
  R: 'Red',
  Pi: 'Pink',
  P: 'Purple',
};

/** The height of a row in pixels, in a window that is wide enough for one line. */
const ROW_HEIGHT = 52;

interface Base {
  readonly family: ThemeFamily;
  readonly mode: EffectiveThemeMode;
}

/** What the theme service keeps with a preview, so that the edits are still here when the playground is opened again. */
interface Draft {
  readonly base: Base;
  readonly rows: readonly ThemeVariableRow[];
}

/** Changes the variables of a theme, tries them on the whole client, and exports them as a style source. */
@Component({
  selector: 'halvio-theme-playground',
  imports: [
    ButtonComponent,
    FormsModule,
    InViewportDirective,
    LoadStateComponent,
    InputFieldDirective,
    SelectComponent,
    TabGroupComponent,
    ThemeVariableComponent,
  ],
  templateUrl: './theme-playground.component.html',
  styleUrl: './theme-playground.component.scss',
})
export class ThemePlaygroundComponent {
  private readonly theme = inject(ThemeService);
  private readonly introspection = inject(ThemeIntrospectionService);
  private readonly dialogs = inject(DialogService);
  private readonly hasAllFamilies = inject(LaunchDarklyFacade).hasFlag(FeatureFlag.EnableAdditionalThemes);

  protected readonly icons = { Search };
  protected readonly modes = MODES;
  protected readonly families = computed(() =>
    themeOfEachFamily(visibleThemes(this.introspection.themes(), this.hasAllFamilies()), 'light'),
  );
  private readonly hexes = computed(
    () => new Map(this.introspection.palette().map(({ name, hex }) => [name, hex])),
  );
  protected readonly paletteOptions = computed((): readonly PaletteOption[] => [
    ...this.introspection.palette().map(({ name, hex }) => ({
      name,
      label: name,
      hex,
      family: HUES[/^[a-z]*/i.exec(name)?.[0] ?? ''] ?? '',
    })),
    { name: RAW_OPTION, label: 'Other value', hex: 'transparent', family: '' },
  ]);

  private readonly draft: Draft | undefined =
    displacedForm<Draft>('theme', () => ({ base: this.base(), rows: this.rows() })) ??
    (this.theme.customThemeActive() ? (this.theme.getCustomThemeDraft() as Draft | undefined) : undefined);
  protected readonly base = signal<Base>(
    this.draft?.base ?? { family: this.theme.family(), mode: this.theme.effectiveMode() },
  );
  /** The rows of all variables. Another base starts from its own values, without the edits. */
  private readonly rows = linkedSignal<Base, readonly ThemeVariableRow[]>({
    source: this.base,
    computation: (base, previous) => (!previous && this.draft?.rows) || this.rowsOf(base),
  });

  protected readonly filterText = signal('');
  protected readonly showOverriddenOnly = signal(false);
  protected readonly sections = computed(() =>
    sectionsOf(this.rows(), { text: this.filterText(), overriddenOnly: this.showOverriddenOnly() }),
  );

  /** The groups that have come near the view. Only they are drawn, since there are hundreds of rows. */
  protected readonly drawn = signal<ReadonlySet<string>>(new Set());
  protected readonly rowHeight = ROW_HEIGHT;

  protected draw(group: string): void {
    this.drawn.update((groups) => new Set([...groups, group]));
  }

  protected setBase(changes: Partial<Base>): void {
    this.base.update((base) => ({ ...base, ...changes }));
  }

  protected setMode(alias: string): void {
    this.setBase({ mode: alias === 'dark' ? 'dark' : 'light' });
  }

  protected edit(changed: ThemeVariableRow): void {
    this.rows.update((rows) => rows.map((row) => (row.cssVar === changed.cssVar ? changed : row)));
  }

  /** Applies the edits. The page has the variables of its own theme already; of another theme it needs all. */
  protected apply(): void {
    const base = this.base();
    const isOwnTheme = base.family === this.theme.family() && base.mode === this.theme.effectiveMode();
    const rows = this.rows().filter((row) => !isOwnTheme || isRowChanged(row, this.hexes()));
    this.theme.applyCustomTheme(
      Object.fromEntries(rows.map((row) => [row.cssVar, renderRowValue(row, this.hexes())])),
      { base, rows: this.rows() } satisfies Draft,
    );
  }

  protected reset(): void {
    this.theme.clearCustomTheme();
    this.setBase({});
  }

  protected export(): void {
    void this.dialogs.open<ThemeNameDialogComponent, string>(
      ThemeNameDialogComponent,
      { width: '420px' },
      (name) => {
        const { family, mode } = this.base();
        const scss = buildThemeScss(name, `${family}-${mode}`, this.rows(), this.hexes());
        DownloadUtils.downloadTextFile(`${themeSlug(name)}.scss`, scss);
      },
    );
  }

  private rowsOf({ family, mode }: Base): readonly ThemeVariableRow[] {
    // Without any themes, the style sheet is still loading.
    if (!this.introspection.themes().length) {
      return [];
    }
    const variablesOf = (wanted: ThemeFamily) =>
      this.introspection.getThemeVariables(
        this.introspection.resolveThemeId(wanted, mode) ?? DEFAULT_THEME_IDS[mode === 'dark' ? 1 : 0],
      );
    return deriveRows(variablesOf(family), variablesOf('magpie'), this.hexes());
  }
}
