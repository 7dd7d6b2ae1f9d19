import { Component, input, signal } from '@angular/core';

import { Timers } from '@client/ui-kit/alerts/timers';
import { RiveAnimations } from '@client/ui-kit/animations/rive-animations';
import { RiveComponent } from '@client/ui-kit/animations/rive.component';
import { AvatarComponent } from '@client/ui-kit/avatar/avatar.component';
import { ExternalConnection } from '@common/protocol/org-records';

type OrgInBrief = ExternalConnection['org'];

const START_MS = 200;
const ROUND_MS = 5000;
const PAUSE_MS = 500;
/** The time after which the two orgs have met. */
const MEETING_MS = 700;

/** Two orgs meet, which is celebrated again and again. */
@Component({
  selector: 'halvio-external-connection-established-animation',
  imports: [AvatarComponent, RiveComponent],
  template: `
    <vyn-rive
      [fileName]="confetti.fileName"
      [artboardName]="confetti.artboardName"
      [stateMachineName]="confetti.stateMachineName"
      [inputName]="confetti.inputName"
      [state]="hasMet() ? confetti.states.Active : confetti.states.Initial"
      [width]="200"
      [height]="200"
    />
    @for (org of [hostOrg(), externalOrg()]; track $index) {
      <vyn-avatar
        size="jumbo"
        [squircle]="true"
        [class.moving]="isMoving()"
        [src]="org.logoUrl"
        [srcVersion]="org.logoVersion"
        [name]="org.name"
        [color]="org.avatarColor"
        [loadingUser]="false"
      />
    }
  `,
  styleUrl: './external-connection-established-animation.component.scss',
})
export class ExternalConnectionEstablishedAnimationComponent {
  readonly hostOrg = input.required<OrgInBrief>();
  readonly externalOrg = input.required<OrgInBrief>();

  protected readonly confetti = RiveAnimations.confetti;
  protected readonly isMoving = signal(false);
  protected readonly hasMet = signal(false);
  private readonly timers = new Timers();

  constructor() {
    this.timers.after(START_MS, () => {
      this.play();
      this.timers.after(ROUND_MS, () => this.playAgain());
    });
  }

  private playAgain(): void {
    this.isMoving.set(false);
    this.hasMet.set(false);
    this.timers.after(PAUSE_MS, () => this.play());
    this.timers.after(ROUND_MS, () => this.playAgain());
  }

  private play(): void {
    this.isMoving.set(true);
    this.timers.after(MEETING_MS, () => this.hasMet.set(true));
  }
}
