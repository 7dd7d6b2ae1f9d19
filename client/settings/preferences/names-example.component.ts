import { Component, input } from '@angular/core';

/** A message as it looks with full names or nicknames. */
@Component({
  selector: 'halvio-names-example',
  template: `
    <p class="title">Example</p>
    <div class="card">
      <img src="assets/images/sample-person.svg" alt="" width="36" height="36" />
      <div>
        <p class="header">
          <span class="name">{{ showsNickname() ? 'Nora' : 'Nora Lindgren' }}</span>
          <span class="vyn-badge vyn-app-badge">PA-C</span>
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
export class NamesExampleComponent {
  readonly showsNickname = input(false);
}
