/*
 * Shows a button for each call theme and puts the chosen one into the `selectedTheme` model, from
 * which the parent takes it. The tiles are computed from that model and from whether a choice was
 * made here, which decides how the tick appears. A tile has its check mark animation while it is
 * selected or under the mouse; in the second case the mark is unchecked.
 */
import { Component, computed, model, signal } from '@angular/core';

import { RiveAnimations } from '@client/ui-kit/animations/rive-animations';
import { RiveComponent } from '@client/ui-kit/animations/rive.component';

import { CALL_THEMES, CallTheme } from '../view/call-theme';

const { states } = RiveAnimations.checkMark;

/** Chooses the colour around calls. */
@Component({
  selector: 'halvio-call-theme-settings',
  imports: [RiveComponent],
  template: `
    @for (tile of themes(); track tile.theme) {
      <button
        type="button"
        [class]="tile.theme"
        [attr.aria-label]="tile.label"
        [attr.aria-pressed]="tile.isSelected"
        (click)="selectTheme(tile.theme)"
        (mouseenter)="hoveredTheme.set(tile.theme)"
        (mouseleave)="hoveredTheme.set(undefined)"
      >
        @if (tile.isSelected || hoveredTheme() === tile.theme) {
          <vyn-rive
            [fileName]="checkMark.fileName"
            [artboardName]="checkMark.artboardName"
            [stateMachineName]="checkMark.stateMachineName"
            [inputName]="checkMark.inputName"
            [state]="tile.check"
            [width]="24"
            [height]="24"
          />
        }
      </button>
    }
  `,
  styleUrl: './call-theme-settings.component.scss',
  host: { role: 'group', 'aria-label': 'Call Theme' },
})
export class CallThemeSettingsComponent {
  readonly selectedTheme = model.required<CallTheme>();

  protected readonly checkMark = RiveAnimations.checkMark;
  protected readonly hoveredTheme = signal<CallTheme | undefined>(undefined);
  /** Whether the theme was chosen here. Only then its tick is drawn; at first it is there already. */
  private readonly wasChosen = signal(false);
  protected readonly themes = computed(() =>
    CALL_THEMES.map((theme) => {
      const isSelected = theme === this.selectedTheme();
      // A tile that was selected from the start gets `InitialChecked`, and after a click here the
      // selected one gets `Checked`.
      const ticked = this.wasChosen() ? states.Checked : states.InitialChecked;
      // The tiles contain no text, so this is their name for screen readers. A theme called
      // 'ocean' would become 'Ocean call theme'.
      const label = `${theme.charAt(0).toUpperCase()}${theme.slice(1)} call theme`;
      return { theme, label, isSelected, check: isSelected ? ticked : states.Unchecked };
    }),
  );

  protected selectTheme(theme: CallTheme): void {
    // This stays true until the component is destroyed. Clicking the theme that is selected
    // already emits no change, as the value is equal, but still moves its tick from
    // `InitialChecked` to `Checked`.
    this.wasChosen.set(true);
    this.selectedTheme.set(theme);
  }
}
