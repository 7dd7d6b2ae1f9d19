import { Component, inject } from '@angular/core';

import { AuthFacade } from '@client/core/auth/auth.facade';
import { SessionStore } from '@client/core/session/session-store';
import { WebSocketService } from '@client/core/socket/web-socket.service';
import { ButtonComponent } from '@client/ui-kit/button/button.component';

/** Who is signed in, where, and the way out. */
@Component({
  selector: 'app-home',
  imports: [ButtonComponent],
  template: `
    <main>
      <h1>{{ session.user()?.name || auth.currentUserEmail() }}</h1>
      <dl>
        <dt>E-mail</dt>
        <dd>{{ auth.currentUserEmail() }}</dd>
        <dt>Organization</dt>
        <dd>{{ session.organization()?.organization_name }}</dd>
        <dt>Connection</dt>
        <dd>
          <span role="status">{{ isConnected() ? 'Live' : 'Connecting …' }}</span>
        </dd>
      </dl>
      <button class="vyn-button vyn-secondary" (click)="auth.logout()">Logout</button>
    </main>
  `,
  styleUrl: './plain-page.scss',
})
export class HomePage {
  protected readonly auth = inject(AuthFacade);
  protected readonly session = inject(SessionStore);
  protected readonly isConnected = inject(WebSocketService).hasSocketConnection;
}
