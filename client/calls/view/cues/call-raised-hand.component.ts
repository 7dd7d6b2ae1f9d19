/*
 * Reduces the list of raised hands to one name and a count, which the swap animation draws anew
 * when the text changes. The order is taken as given, so the earliest hand must come first.
 */
import { Component, computed, input } from '@angular/core';

import { Hand_Fill } from '@client/ui-kit/icons';
import { IconComponent } from '@client/ui-kit/icons/icon.component';
import { SwapAnimateComponent, SwapDirective } from '@client/ui-kit/motion/swap-animate.component';

/** Tells whose hand is up: the first one by name. */
@Component({
  selector: 'halvio-call-raised-hand',
  imports: [IconComponent, SwapAnimateComponent, SwapDirective],
  template: `
    <vyn-icon [icon]="icon" /><span class="visually-hidden">Hand raised:</span>
    <vyn-swap-animate [model]="text()">
      <ng-template [vynSwap]="text()" let-text>{{ text }}</ng-template>
    </vyn-swap-animate>
  `,
  styleUrl: './notice.scss',
})
export class CallRaisedHandComponent {
  readonly entries = input<readonly { readonly name: string }[]>([]);

  protected readonly icon = Hand_Fill;
  /**
   * Three hands give "Ben +2 more", one gives just "Ben", and an empty list gives an empty text.
   */
  protected readonly text = computed(() => {
    const [first, ...others] = this.entries();
    return `${first?.name ?? ''}${others.length ? ` +${others.length} more` : ''}`;
  });
}
