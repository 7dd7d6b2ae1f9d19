import { Component, computed, input, linkedSignal, output } from '@angular/core';

import { RiveAnimations } from '@client/ui-kit/animations/rive-animations';
import { RiveComponent } from '@client/ui-kit/animations/rive.component';
import { Icon, IconComponent } from '@client/ui-kit/icons';

const { Unchecked, Checked, InitialChecked } = RiveAnimations.checkMark.states;

/** A large choice with a picture, whose check mark is drawn when somebody chooses it. */
@Component({
  selector: 'halvio-check-tile',
  imports: [IconComponent, RiveComponent],
  template: `
    <label>
      <input
        class="visually-hidden"
        [type]="group() ? 'radio' : 'checkbox'"
        [name]="group()"
        [checked]="checked()"
        (change)="choose.emit()"
      />
      <vyn-icon [icon]="icon()" [class.purple]="isPurple()" />
      <span>{{ label() }}</span>
      <vyn-rive
        [class.shown]="checked()"
        [fileName]="drawing.fileName"
        [artboardName]="drawing.artboardName"
        [stateMachineName]="drawing.stateMachineName"
        [inputName]="drawing.inputName"
        [state]="state()"
        [height]="24"
        [width]="24"
      />
    </label>
  `,
  styles: `
    :host {
      display: grid;
    }

    label {
      position: relative;
      display: flex;
      flex-direction: column;
      gap: 8px;
      align-items: center;
      padding: 24px 16px 16px;
      border: 1px solid var(--color-border-secondary);
      border-radius: var(--radius-125);
      font: var(--type-text);
      text-align: center;
      cursor: pointer;

      &:hover {
        background: var(--color-surface-hover);
      }

      &:has(:checked) {
        border-color: var(--color-border-focus);
      }

      &:has(:focus-visible) {
        box-shadow: var(--focus-ring);
      }
    }

    vyn-icon {
      --vyn-icon-size: 32px;

      &.purple {
        color: var(--color-icon-purple);
      }
    }

    vyn-rive {
      position: absolute;
      top: 8px;
      right: 8px;
      opacity: 0;
      transition: opacity 0.15s;

      &:is(.shown, label:hover > *) {
        opacity: 1;
      }
    }
  `,
})
export class CheckTileComponent {
  readonly label = input.required<string>();
  readonly icon = input.required<Icon>();
  readonly isPurple = input(false);
  readonly checked = input.required<boolean>();
  /** The name that the tiles share of which only one can be chosen. */
  readonly group = input<string>();
  readonly choose = output();

  protected readonly drawing = RiveAnimations.checkMark;
  /** Whether the choice is still the one that the tile came with. Only later ones draw the check mark. */
  private readonly isNew = linkedSignal<boolean, boolean>({
    source: this.checked,
    computation: (_, previous) => !previous,
  });
  protected readonly state = computed(() =>
    this.checked() ? (this.isNew() ? InitialChecked : Checked) : Unchecked,
  );
}
