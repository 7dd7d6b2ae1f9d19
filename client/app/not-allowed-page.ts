import { Component } from '@angular/core';

/** Where a person without the right to a page ends. */
@Component({
  selector: 'app-insecure',
  template: '<p>You are not allowed to access this resource.</p>',
  styles: `
    :host {
      display: grid;
      place-items: center;
      min-height: 100%;
      padding: 24px;
    }
  `,
})
export class NotAllowedPage {}
