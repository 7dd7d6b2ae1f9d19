import { Component, input } from '@angular/core';

/** A message as it would look in a chat, for settings that change how names show there. */
@Component({
  selector: 'halvio-sample-message',
  template: `
    <p class="title">Example</p>
    <div class="card">
      <img src="assets/images/sample-person.svg" alt="" width="36" height="36" />
      <div>
        <p class="header">
          <span class="name">{{ name() }}</span>
          @if (badge()) {
            <span class="vyn-badge vyn-app-badge">{{ badge() }}</span>
          }
          <span class="time">10:09 PM</span>
        </p>
        <p>Sounds good! I'll get that sent over here shortly.</p>
      </div>
    </div>
  `,
  styles: `
    .title {
      margin-bottom: 6px;
      color: var(--color-text-secondary);
      font: var(--type-label);
    }

    .card {
      display: flex;
      gap: 12px;
      padding: 12px;
      border-radius: var(--radius-100);
      background: var(--color-surface-muted);
    }

    img {
      flex: none;
      border-radius: 50%;
    }

    .header {
      display: flex;
      gap: 6px;
      align-items: center;
    }

    .name {
      font: var(--type-strong);
    }

    .time {
      color: var(--color-text-secondary);
      font: var(--type-label);
    }
  `,
})
export class SampleMessageComponent {
  readonly name = input('Nora Lindgren');
  readonly badge = input<string>();
}
