import { Component } from '@angular/core';

import { LoaderComponent } from '@client/ui-kit/loader/loader.component';

/** Tells that the call is on its way back, and will go on by itself. */
@Component({
  selector: 'halvio-call-reconnecting',
  imports: [LoaderComponent],
  template: '<vyn-loader class="small-loader">Reconnecting…</vyn-loader>',
  styleUrl: './notice.scss',
})
export class CallReconnectingComponent {}
