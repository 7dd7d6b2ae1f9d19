import { Component, output } from '@angular/core';

/** A link back to the start, for people who don't find their account, org or code. */
@Component({
  selector: 'halvio-other-email',
  template: `
    <p class="hint">
      <ng-content />&ngsp;
      <button type="button" class="vyn-link" (click)="choose.emit()">Try a different email</button>
    </p>
  `,
  styleUrl: '../frame/auth-view.scss',
})
export class OtherEmailComponent {
  readonly choose = output();
}
