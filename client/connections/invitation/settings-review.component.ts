import { Component, input, linkedSignal, output } from '@angular/core';

import { ButtonComponent } from '@client/ui-kit/button/button.component';
import { SwitchComponent } from '@client/ui-kit/field/switch.component';

import { Terms } from './terms';

const SWITCHES = [
  { name: 'allowDirectMessages', label: 'Allow direct messaging' },
  { name: 'allowFileUploads', label: 'Allow file uploads' },
  { name: 'allowNicknames', label: 'Allow nicknames' },
  { name: 'allowAllMembersToJoin', label: 'Allow all members to join' },
] as const;

/** Lets the invited org switch off what the host allows, and nothing on. */
@Component({
  selector: 'halvio-settings-review',
  imports: [ButtonComponent, SwitchComponent],
  template: `
    <div class="terms">
      @for (one of switches; track one.name) {
        <vyn-switch
          [label]="one.label"
          [checked]="terms()[one.name]"
          [disabled]="!offer()[one.name]"
          (checkedChange)="change(one.name, $event)"
        />
      }
    </div>
    <div class="buttons">
      <ng-content />
      <button
        class="vyn-button vyn-primary"
        [disabled]="hasAccepted()"
        [attr.aria-busy]="isBusy() || null"
        (click)="accept.emit(terms())"
      >
        Accept Invite
      </button>
    </div>
  `,
  styleUrl: './review.scss',
})
export class SettingsReviewComponent {
  readonly offer = input.required<Terms>();
  readonly hasAccepted = input.required<boolean>();
  readonly isBusy = input.required<boolean>();
  readonly accept = output<Terms>();

  protected readonly switches = SWITCHES;
  protected readonly terms = linkedSignal(() => this.offer());

  protected change(name: keyof Terms, isOn: boolean): void {
    this.terms.update((terms) => ({ ...terms, [name]: isOn }));
  }
}
