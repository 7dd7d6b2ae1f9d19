/*
 * Shows a waiting text and leaves by itself once the network is back, with no action by the
 * person.
 */
import { Component, effect, inject } from '@angular/core';
import { ActivatedRoute, Router } from '@angular/router';

import { BrowserWindowService } from '@client/core/window/browser-window.service';
import { Mark } from '@client/ui-kit/icons/generated/Mark';
import { IconComponent } from '@client/ui-kit/icons/icon.component';

/** Waits for the network, then goes back to the page that could not be opened. */
@Component({
  selector: 'halvio-offline',
  imports: [IconComponent],
  template: `
    <main>
      <vyn-icon class="color-zib-theme" [icon]="icons.Mark" />
      <h1>Offline</h1>
      <p role="status">Waiting for network connection</p>
    </main>
  `,
  styleUrl: './offline.page.scss',
})
export class OfflinePage {
  protected readonly icons = { Mark };

  constructor() {
    const router = inject(Router);
    // Falls back to the start page if the address names no page to return to.
    const address = inject(ActivatedRoute).snapshot.queryParamMap.get('fromUrl') ?? '/';
    const { isOnline } = inject(BrowserWindowService);
    // The effect also runs once at the start, so a page that opens while the network is already
    // there leaves at once.
    effect(() => {
      if (isOnline()) {
        void router.navigateByUrl(address);
      }
    });
  }
}
