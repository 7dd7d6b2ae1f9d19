import { Component } from '@angular/core';

/** Where a person without the right to a page ends. */
@Component({
  selector: 'app-insecure',
  template: `
    <main><p role="heading" aria-level="1">You are not allowed to access this resource.</p></main>
  `,
  styleUrl: './plain-page.scss',
})
export class NotAllowedPage {}
