import { Component, inject } from '@angular/core';

import { DirectoryComponent } from './directory.component';
import { RunningClient } from './running-client';

/** The people of an org on the running service, for whoever is signed in to the client at this address. */
@Component({
  selector: 'gallery-directory-page',
  imports: [DirectoryComponent],
  template: `
    @if (client.isReady()) {
      <gallery-directory />
    } @else {
      <p>Nobody is signed in here yet.</p>
    }
  `,
  styles: `
    :host {
      display: block;
      padding: 12px 20px 48px;
    }
  `,
})
export class DirectoryPage {
  protected readonly client = inject(RunningClient);
}
