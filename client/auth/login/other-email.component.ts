import { Component, output } from '@angular/core';

/** Under a list that may lack what somebody looks for. */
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
