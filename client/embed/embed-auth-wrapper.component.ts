import { Component, computed, effect, inject, untracked } from '@angular/core';
import { Router, RouterOutlet } from '@angular/router';

import { AuthFacade } from '@client/core/auth/auth.facade';
import { LoaderComponent } from '@client/ui-kit/loader/loader.component';

import { AUTH_ERROR } from './embed-addresses';
import { EmbedAuthService } from './embed-auth.service';
import { signInState } from './sign-in-state';

/** Shows an embed once its site has answered and the person is signed in. */
@Component({
  selector: 'halvio-embed-auth-wrapper',
  imports: [LoaderComponent, RouterOutlet],
  template: `
    @if (state() === 'ready') {
      <router-outlet />
    } @else if (state() === 'authenticating') {
      <vyn-loader><small>Authenticating...</small></vyn-loader>
    }
  `,
  styles: `
    :host {
      display: flex;
      flex-direction: column;
      height: 100%;
    }

    vyn-loader {
      margin: auto;
    }
  `,
})
export class EmbedAuthWrapperComponent {
  private readonly embed = inject(EmbedAuthService);
  private readonly auth = inject(AuthFacade);

  protected readonly state = computed(() =>
    signInState({
      isRefused: this.auth.embedAuthError(),
      isHandshakeComplete: this.embed.isHostHandshakeComplete(),
      hasAcceptedToken: Boolean(this.embed.token()),
      hasTriedToRefresh: this.auth.hasTriedToRefreshToken(),
      hasSession: Boolean(this.auth.sessionToken()),
      hasOrg: Boolean(this.auth.currentOrgId()),
    }),
  );

  constructor() {
    const router = inject(Router);
    effect(() => {
      if (this.state() === 'failed') {
        untracked(() => void router.navigate([AUTH_ERROR], { queryParams: { returnUrl: router.url } }));
      }
    });
  }
}
