/*
 * Builds one sentence from a list of presence changes and hands it to the swap animation, both as
 * its model and as the text to draw. The caller decides the order, because the first entry is the
 * one named.
 */
import { Component, computed, input } from '@angular/core';

import { IconComponent } from '@client/ui-kit/icons/icon.component';
import { UserAdd_Fill, UserRemove_Fill } from '@client/ui-kit/icons';
import { SwapAnimateComponent, SwapDirective } from '@client/ui-kit/motion/swap-animate.component';

import { CallPresenceChange } from '../../events/call-bus-events';

/** Tells who has joined or left, the latest by name. */
@Component({
  selector: 'halvio-call-presence',
  imports: [IconComponent, SwapAnimateComponent, SwapDirective],
  template: `
    <vyn-icon [icon]="kind() === 'Joined' ? icons.UserAdd_Fill : icons.UserRemove_Fill" />
    <vyn-swap-animate [model]="text()">
      <ng-template [vynSwap]="text()" let-text>{{ text }}</ng-template>
    </vyn-swap-animate>
  `,
  styleUrl: './notice.scss',
})
export class CallPresenceComponent {
  readonly kind = input.required<CallPresenceChange['kind']>();
  readonly entries = input<readonly CallPresenceChange[]>([]);

  protected readonly icons = { UserAdd_Fill, UserRemove_Fill };
  /**
   * The kind in lower case serves as the verb, so it has to read well after "have". Three entries
   * give "Mara and 2 others have joined the call", two give "1 other", and none gives an empty
   * text.
   */
  protected readonly text = computed(() => {
    const [latest, ...others] = this.entries();
    const verb = this.kind().toLowerCase();
    if (!latest) {
      return '';
    }
    return others.length
      ? `${latest.name} and ${others.length} ${others.length === 1 ? 'other' : 'others'} have ${verb} the call`
      : `${latest.name} has ${verb} the call`;
  });
}
