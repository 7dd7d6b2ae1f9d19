import { Location } from '@angular/common';
import { Directive, computed, inject, input } from '@angular/core';
import { Router } from '@angular/router';

/**
 * Leads to a chat. The router's own links work out their address anew at each navigation, which hundreds of
 * rows would make felt.
 */
@Directive({
  selector: 'a[halvioChatLink]',
  host: { '[attr.href]': 'href()', '(click)': 'open($event)' },
})
export class ChatLinkDirective {
  readonly chatId = input.required<string>({ alias: 'halvioChatLink' });

  private readonly location = inject(Location);
  private readonly router = inject(Router);
  private readonly path = computed(() => `/${encodeURIComponent(this.chatId())}`);
  protected readonly href = computed(() => this.location.prepareExternalUrl(this.path()));

  protected open(event: MouseEvent): void {
    const isForBrowser =
      event.button !== 0 || event.ctrlKey || event.metaKey || event.shiftKey || event.altKey;
    if (!isForBrowser) {
      event.preventDefault();
      void this.router.navigateByUrl(this.path());
    }
  }
}
