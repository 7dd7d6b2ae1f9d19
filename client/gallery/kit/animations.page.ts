import { Component, inject, signal } from '@angular/core';

import { ReducedMotionFacade } from '@client/core/motion/reduced-motion.facade';
import { RiveAnimations } from '@client/ui-kit/animations/rive-animations';
import { RiveComponent } from '@client/ui-kit/animations/rive.component';
import { ButtonComponent } from '@client/ui-kit/button/button.component';

const SCENE = { width: 406, height: 176 };
const SIZES: Record<string, { width: number; height: number }> = {
  confetti: { width: 200, height: 200 },
  zibWalkingLight: { width: 48, height: 48 },
  zibWalkingDark: { width: 48, height: 48 },
  halvioCustomizationLight: SCENE,
  halvioCustomizationDark: SCENE,
  welcome: SCENE,
  connectedHalvioLight: SCENE,
  connectedHalvioDark: SCENE,
  messaging: { width: 408, height: 176 },
  downloadHalvio: SCENE,
  typingDark: { width: 24, height: 24 },
  typingLight: { width: 24, height: 24 },
};

/** Each animation of the catalogue in each of its states. */
@Component({
  selector: 'gallery-animations',
  imports: [ButtonComponent, RiveComponent],
  template: `
    <h1>Animations</h1>
    <label><input type="checkbox" (change)="calm($event)" /> Reduced motion</label>
    @for (entry of entries; track entry.key) {
      <section [attr.aria-label]="entry.key">
        <h2>{{ entry.key }}</h2>
        <vyn-rive
          [fileName]="entry.fileName"
          [artboardName]="entry.artboardName"
          [stateMachineName]="entry.stateMachineName"
          [inputName]="entry.inputName"
          [state]="entry.state()"
          [width]="entry.size.width"
          [height]="entry.size.height"
        />
        <div class="states">
          @for (state of entry.states; track state.name) {
            <button
              class="vyn-button vyn-secondary small-button"
              [attr.aria-pressed]="entry.state() === state.value"
              (click)="entry.state.set(state.value)"
            >
              {{ state.name }}
            </button>
          }
        </div>
      </section>
    }
  `,
  styleUrl: '../examples.scss',
  styles: `
    :host {
      grid-template-columns: repeat(auto-fill, minmax(min(450px, 100%), 1fr));
    }
    label {
      grid-column: 1 / -1;
    }
    h2 {
      margin: 0;
      font: var(--type-name);
    }
    vyn-rive {
      margin: auto;
      overflow: clip;
      border-radius: var(--radius-200);
    }
    .states {
      display: flex;
      gap: 8px;
    }
  `,
})
export class AnimationsPage {
  private readonly reducedMotion = inject(ReducedMotionFacade);

  protected readonly entries = Object.entries(RiveAnimations).map(([key, { states, ...names }]) => ({
    key,
    ...names,
    size: SIZES[key] ?? { width: 32, height: 32 },
    states: Object.entries(states).map(([name, value]) => ({ name, value })),
    state: signal<number>(1),
  }));

  protected calm(event: Event): void {
    this.reducedMotion.setUserSetting((event.target as HTMLInputElement).checked);
  }
}
