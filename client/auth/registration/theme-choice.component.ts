import { Component, inject, signal } from '@angular/core';

import { BrowserStorageService } from '@client/core/storage/browser-storage.service';
import { RiveAnimations } from '@client/ui-kit/animations/rive-animations';
import { RiveComponent } from '@client/ui-kit/animations/rive.component';
import { ThemeService } from '@client/ui-kit/theme/theme.service';

const { states } = RiveAnimations.checkMark;
const TOGGLE_DELAY_MS = 200;

/** Lets newcomers choose between light and dark. */
@Component({
  selector: 'halvio-theme-choice',
  imports: [RiveComponent],
  template: `
    @for (tile of tiles; track tile.name) {
      <button
        type="button"
        [class]="tile.name"
        [attr.aria-pressed]="tile.check() !== states.Unchecked"
        (click)="choose(tile)"
        (mouseenter)="tile.isHovered.set(true)"
        (mouseleave)="tile.isHovered.set(false)"
      >
        <span class="preview" aria-hidden="true"><i></i><i></i><i></i></span>
        <span class="name">
          {{ tile.label }}
          @if (tile.isHovered() || tile.check() !== states.Unchecked) {
            <vyn-rive
              [fileName]="checkMark.fileName"
              [artboardName]="checkMark.artboardName"
              [stateMachineName]="checkMark.stateMachineName"
              [inputName]="checkMark.inputName"
              [state]="tile.check()"
              [width]="20"
              [height]="20"
            />
          }
        </span>
      </button>
    }
  `,
  styleUrl: './theme-choice.component.scss',
  host: { role: 'group', 'aria-label': 'Theme' },
})
export class ThemeChoiceComponent {
  private readonly theme = inject(ThemeService);

  protected readonly states = states;
  protected readonly checkMark = RiveAnimations.checkMark;
  protected readonly tiles = [this.tile('light', 'Light', false), this.tile('dark', 'Dark', true)];

  constructor() {
    // Remembers what is marked here, for newcomers who go on without choosing.
    this.remember();
  }

  protected choose(chosen: (typeof this.tiles)[number]): void {
    if (chosen.check() !== states.Unchecked) {
      return;
    }
    this.tiles.forEach(({ check }) => check.set(states.Unchecked));
    chosen.check.set(states.Checked);
    // Also runs when the person has gone on to the next step meanwhile.
    setTimeout(() => this.apply(), TOGGLE_DELAY_MS);
  }

  private apply(): void {
    const isDark = this.tiles[1]?.check() !== states.Unchecked;
    if (this.theme.isDark() !== isDark) {
      this.theme.toggleTheme();
      this.remember();
    }
  }

  /** Stores the choice for the first sign-in, when the service doesn't know any theme of the person yet. */
  private remember(): void {
    BrowserStorageService.setLocalStorageItem('theme', this.theme.neutralClass());
  }

  private tile(name: string, label: string, isDark: boolean) {
    const first = this.theme.isDark() === isDark ? states.InitialChecked : states.Unchecked;
    return { name, label, check: signal<number>(first), isHovered: signal(false) };
  }
}
