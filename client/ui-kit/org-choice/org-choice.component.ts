import { Component, input, model } from '@angular/core';

import { RiveAnimations } from '../animations/rive-animations';
import { RiveComponent } from '../animations/rive.component';
import { OrgFace, OrgLogoComponent } from '../avatar/org-logo.component';

let count = 0;

/** Lets a person choose one of their orgs. */
@Component({
  selector: 'vyn-org-choice',
  imports: [OrgLogoComponent, RiveComponent],
  template: `
    @for (org of orgs(); track org) {
      <label>
        <input type="radio" [name]="name" [checked]="selected() === org" (change)="selected.set(org)" />
        <vyn-org-logo size="x-large" [org]="org" />
        <span class="name">{{ org.name }}</span>
        <vyn-rive
          [fileName]="check.fileName"
          [artboardName]="check.artboardName"
          [stateMachineName]="check.stateMachineName"
          [inputName]="check.inputName"
          [state]="selected() === org ? check.states.Checked : check.states.Unchecked"
          [width]="24"
          [height]="24"
        />
      </label>
    }
  `,
  styleUrl: './org-choice.component.scss',
  host: { role: 'radiogroup', 'aria-label': 'Organizations' },
})
export class OrgChoiceComponent<Org extends OrgFace> {
  readonly orgs = input.required<readonly Org[]>();
  readonly selected = model<Org>();

  protected readonly name = `vyn-org-choice-${count++}`;
  protected readonly check = RiveAnimations.checkMark;
}
