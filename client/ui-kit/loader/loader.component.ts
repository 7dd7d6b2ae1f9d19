import { Component } from '@angular/core';

/** The spinner of buttons, lists and panels; what stands inside the element follows it. */
@Component({
  selector: 'vyn-loader',
  template: `
    <svg viewBox="0 0 28 28" aria-hidden="true">
      <circle class="track" cx="14" cy="14" r="12" />
      <circle class="arc" cx="14" cy="14" r="12" />
    </svg>
    <ng-content />
  `,
  styleUrl: './loader.component.scss',
})
export class LoaderComponent {}
