import { Component, inject, input } from '@angular/core';

import { AlertBaseDirective } from '@client/ui-kit/alerts/alert-base.directive';
import { AlertNotificationsService } from '@client/ui-kit/alerts/alert-notifications.service';
import { ButtonComponent } from '@client/ui-kit/button/button.component';
import { DialogService } from '@client/ui-kit/dialog/dialog.service';

@Component({
  selector: 'gallery-alert',
  imports: [ButtonComponent],
  template: `
    <div class="card">
      <p>{{ text() }}</p>
      <button class="vyn-button vyn-secondary" (click)="close()">Close</button>
    </div>
  `,
  styles: `
    .card {
      display: flex;
      flex-direction: column;
      gap: 12px;
      align-items: center;
      width: min(376px, calc(100vw - 40px));
      padding: 20px;
      border-radius: var(--radius-150);
      background: var(--color-surface-elevated);
      box-shadow: var(--shadow-300);
    }
  `,
})
class SampleAlert extends AlertBaseDirective {
  readonly text = input('');
}

/** Cards in the window's corners: two of them show, the others wait. */
@Component({
  selector: 'gallery-alerts',
  imports: [ButtonComponent],
  template: `
    <main>
      <h1>Alerts</h1>
      <div class="row">
        <button class="vyn-button vyn-secondary" (click)="show()">Show an alert</button>
        <button class="vyn-button vyn-secondary" (click)="ask()">Ask something meanwhile</button>
      </div>
    </main>
  `,
  styleUrl: '../gallery-page.scss',
})
export class AlertsPage {
  private readonly alerts = inject(AlertNotificationsService);
  private readonly dialogs = inject(DialogService);
  private count = 0;

  protected ask(): void {
    void this.dialogs.confirm({ title: 'Sure?', message: 'Something else wants an answer as well.' });
    setTimeout(() => this.show(), 100);
  }

  protected show(): void {
    const text = `Alert ${++this.count}`;
    this.alerts.showBottomAlert(text, SampleAlert, { text });
  }
}
