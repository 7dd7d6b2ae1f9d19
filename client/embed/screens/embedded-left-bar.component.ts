import { Component, inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { ActivatedRoute, NavigationEnd, NavigationSkipped, Router } from '@angular/router';

import { FirstScreen } from '@client/core/first-screen/first-screen';
import { LeftBarComponent } from '@client/shell/left-bar/left-bar.component';

import { EmbedBroadcastChannel } from '../embed-broadcast-channel';
import { channelReporter, reportUnreadCounts } from './host-reports';

/** The list of channels in a frame. The site hears which one a person chooses, and shows it elsewhere. */
@Component({
  selector: 'halvio-embedded-left-bar',
  imports: [LeftBarComponent],
  template: '<halvio-left-bar />',
  styles: `
    :host {
      display: block;
      height: 100%;
      background: var(--color-surface-background);
    }
  `,
})
export class EmbeddedLeftBarComponent {
  constructor() {
    inject(FirstScreen).drawn();
    reportUnreadCounts();
    const report = channelReporter();
    const route = inject(ActivatedRoute);
    inject(Router)
      .events.pipe(takeUntilDestroyed())
      .subscribe((event) => {
        const channelId: unknown = route.snapshot.firstChild?.params['channelId'];
        // Choosing the same channel again skips the navigation, but the site may have closed it meanwhile.
        if (
          typeof channelId === 'string' &&
          (event instanceof NavigationEnd || event instanceof NavigationSkipped)
        ) {
          report(channelId);
        }
      });
    inject(EmbedBroadcastChannel)
      .navigateToChannel$.pipe(takeUntilDestroyed())
      .subscribe(({ channelId }) => report(channelId));
  }
}
