import { Component, output } from '@angular/core';

/** A link below the list of accounts or orgs, for people who don't find theirs. */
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
