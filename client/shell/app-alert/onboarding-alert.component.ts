/*
 * Shows the pages of the tour as slides above a footer that turns them. The theme, a feature flag
 * and the platform decide which pages `tourPages` returns; the footer's `changePage` event then
 * sets the direction and the chosen page, from which `currentPage` is derived. Slides are tracked
 * by page name, so a page keeps its slide when only its drawing changes, as with a new theme.
 */
import { Component, computed, inject, signal } from '@angular/core';

import { ElectronServiceBus } from '@client/core/desktop-bridge/electron-service-bus';
import { FeatureFlag } from '@client/core/flags/feature-flag';
import { LaunchDarklyFacade } from '@client/core/flags/launch-darkly.facade';
import { RiveComponent } from '@client/ui-kit/animations/rive.component';
import { DialogService } from '@client/ui-kit/dialog/dialog.service';
import { IconComponent, Mark } from '@client/ui-kit/icons';
import { SlideComponent } from '@client/ui-kit/motion/slide.component';
import { ThemeService } from '@client/ui-kit/theme/theme.service';

import { AlertFooterComponent } from './alert-footer.component';
import { tourPages } from './tour-pages';

/** A short tour for newcomers. They may leave it at any page. */
@Component({
  selector: 'halvio-onboarding-alert',
  imports: [AlertFooterComponent, IconComponent, RiveComponent, SlideComponent],
  template: `
    <div class="pages">
      @for (page of pages(); track page.name; let index = $index) {
        <vyn-slide [isActive]="index === currentPage()" [direction]="direction()">
          <section class="page">
            @if (page.name === 'Welcome') {
              <vyn-icon [icon]="icons.Mark" />
            }
            <h2>{{ page.heading }}</h2>
            <p>{{ page.text }}</p>
            <vyn-rive
              [class.framed]="page.name !== 'Welcome'"
              [fileName]="page.animation.fileName"
              [artboardName]="page.animation.artboardName"
              [stateMachineName]="page.animation.stateMachineName"
              [inputName]="page.animation.inputName"
              [state]="page.state"
              [play]="!isCovered()"
              [width]="page.width"
              [height]="176"
            />
          </section>
        </vyn-slide>
      }
    </div>
    <halvio-alert-footer
      [pageCount]="pages().length"
      [currentPage]="currentPage()"
      (changePage)="changePage($event)"
    />
  `,
  styleUrl: './onboarding-alert.component.scss',
})
export class OnboardingAlertComponent {
  private readonly isDark = inject(ThemeService).isDark;
  private readonly hasConnections = inject(LaunchDarklyFacade).hasFlag(FeatureFlag.EnableConnectedHalvio);
  /**
   * A plain value read once, unlike the theme and the flag, which are signals and make `pages`
   * compute again.
   */
  private readonly isDesktop = inject(ElectronServiceBus).isElectronApp;
  protected readonly icons = { Mark };
  /** Whether a dialog is open. The drawing rests then, since each of its steps would redraw the page below. */
  protected readonly isCovered = inject(DialogService).isAnyShown;

  protected readonly pages = computed(() =>
    tourPages({
      isDark: this.isDark(),
      hasConnections: this.hasConnections(),
      isDesktop: this.isDesktop,
    }),
  );
  /**
   * The page last asked for, which may lie past the end once the list has shrunk, so the template
   * reads `currentPage` instead. With index 4 chosen out of 5 pages, a drop to 4 pages shows index
   * 3; if the fifth page returns, index 4 shows again.
   */
  private readonly chosenPage = signal(0);
  /** There may be fewer pages than before: some depend on what is switched on. */
  protected readonly currentPage = computed(() => Math.min(this.chosenPage(), this.pages().length - 1));
  protected readonly direction = signal<'forward' | 'backward'>('forward');

  protected changePage(index: number): void {
    // Must run before `chosenPage` is set, since `currentPage` follows it. The other way round,
    // `index` would be compared with itself and the direction would come out as 'backward' every
    // time. The range needs no check here, because the footer emits only pages that exist.
    this.direction.set(index > this.currentPage() ? 'forward' : 'backward');
    this.chosenPage.set(index);
  }
}
