import { Location } from '@angular/common';
import { Directive, computed, inject, input } from '@angular/core';
import { Router } from '@angular/router';

import { ChatAddresses } from '@client/chat/screen-state/navigation/chat-addresses';
import { EventUtils } from '@client/core/utils/event-utils';

/**
 * A link to a chat. `routerLink` would compute each address again at every navigation, which is slow with
 * hundreds of rows.
 */
@Directive({
  selector: 'a[halvioChatLink]',
  host: { '[attr.href]': 'href()', '(click)': 'open($event)' },
})
export class ChatLinkDirective {
  readonly chatId = input.required<string>({ alias: 'halvioChatLink' });

  private readonly addresses = inject(ChatAddresses);
  private readonly location = inject(Location);
  private readonly router = inject(Router);
  private readonly path = computed(() => this.addresses.path(this.chatId()));
  protected readonly href = computed(() => this.location.prepareExternalUrl(this.path()));

  protected open(event: MouseEvent): void {
    if (!EventUtils.isForBrowser(event)) {
      event.preventDefault();
      void this.router.navigateByUrl(this.path());
    }
  }
}
