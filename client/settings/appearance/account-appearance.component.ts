/*
 * Lets people pick a theme family and a mode, and gives admins a second tab with the playground.
 * Choices go straight to `ThemeService`, and the computed signals read the outcome back from
 * there, so the component itself keeps only the open tab and whether a change is being applied to
 * all orgs.
 */
import { Component, computed, inject, signal } from '@angular/core';

import { AuthFacade } from '@client/core/auth/auth.facade';
import { FeatureFlag } from '@client/core/flags/feature-flag';
import { LaunchDarklyFacade } from '@client/core/flags/launch-darkly.facade';
import { importAgain } from '@client/core/utils/async/import-again';
import { OrgsFacade } from '@client/orgs/org/orgs.facade';
import { DEFAULT_ZIB_AVATAR, zibAvatarPath } from '@client/ui-kit/avatar/zib-avatar';
import { ButtonComponent } from '@client/ui-kit/button/button.component';
import { LoadedComponentComponent } from '@client/ui-kit/commands/loaded-component.component';
import { Tab, TabGroupComponent } from '@client/ui-kit/tabs/tab-group.component';
import { ThemeIntrospectionService } from '@client/ui-kit/theme/theme-introspection.service';
import { ThemeMode, ThemeService } from '@client/ui-kit/theme/theme.service';
import { Permission } from '@common/protocol/permission';

import { themeOfEachFamily, visibleThemes } from './theme-choices';

const PAGES: readonly Tab[] = [
  { label: 'Theme', alias: 'theme' },
  { label: 'Playground', alias: 'playground' },
];
/**
 * The narrower `alias` type lets `setMode()` pass an entry on as a `ThemeMode` without a cast.
 */
const MODES: readonly (Tab & { readonly alias: ThemeMode })[] = [
  { label: 'Light', alias: 'light' },
  { label: 'Dark', alias: 'dark' },
  { label: 'System', alias: 'system' },
];

/**
 * The dynamic import keeps the playground out of the code that this page needs at first. It starts
 * only when this function is called.
 */
const loadPlayground = () =>
  importAgain(() => import('./playground/theme-playground.component')).then(
    (m) => m.ThemePlaygroundComponent,
  );

/** The page of the account settings on which people choose how the client looks. */
@Component({
  selector: 'halvio-account-appearance',
  imports: [ButtonComponent, LoadedComponentComponent, TabGroupComponent],
  templateUrl: './account-appearance.component.html',
  styleUrl: './account-appearance.component.scss',
})
export class AccountAppearanceComponent {
  protected readonly theme = inject(ThemeService);
  private readonly themes = inject(ThemeIntrospectionService).themes;
  private readonly orgs = inject(OrgsFacade).orgs;
  private readonly hasAllFamilies = inject(LaunchDarklyFacade).hasFlag(FeatureFlag.EnableAdditionalThemes);

  protected readonly pages = PAGES;
  protected readonly modes = MODES;
  protected readonly isAdmin = inject(AuthFacade).hasPermission(Permission.HalvioAdmin);
  private readonly page = signal('theme');
  /**
   * Without the permission this is 'theme', whatever `page` holds. Since it is computed, losing
   * the permission while the playground is open leads back to the theme tab.
   */
  protected readonly shownPage = computed(() => (this.isAdmin() ? this.page() : 'theme'));
  protected readonly hasMultipleOrgs = computed(() => this.orgs().length > 1);

  /**
   * Takes the effective mode and not the chosen one, which can be 'system' and so doesn't say
   * whether light or dark themes are to be shown.
   */
  protected readonly families = computed(() =>
    themeOfEachFamily(visibleThemes(this.themes(), this.hasAllFamilies()), this.theme.effectiveMode()).map(
      (theme) => ({ ...theme, avatar: zibAvatarPath(theme.family) }),
    ),
  );
  /** The chosen family; none while a custom theme from the playground is on. */
  protected readonly selectedFamily = computed(() =>
    this.theme.customThemeActive() ? undefined : this.theme.family(),
  );

  protected readonly loadPlayground = loadPlayground;
  protected readonly isApplying = signal(false);

  protected goTo(page: string): void {
    this.page.set(page);
  }

  protected setMode(alias: string): void {
    // The alias arrives as a plain string. Looking it up turns it into a known mode, and an
    // unknown alias changes nothing.
    const mode = MODES.find((one) => one.alias === alias);
    if (mode) {
      this.theme.setMode(mode.alias);
    }
  }

  protected async applyToAllOrgs(): Promise<void> {
    this.isApplying.set(true);
    await this.theme.applyToAllOrgs();
    this.isApplying.set(false);
  }

  protected showDefaultAvatar({ target }: Event): void {
    const image = target as HTMLImageElement;
    // Stops a loop when this handles a failed load: if the default picture failed as well, setting
    // it again would raise the next error. `src` reads back as an absolute address, hence the
    // comparison of the end only.
    if (!image.src.endsWith(DEFAULT_ZIB_AVATAR)) {
      image.src = DEFAULT_ZIB_AVATAR;
    }
  }
}
