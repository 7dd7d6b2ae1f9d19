import { Component, computed, inject, signal } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';

import { AuthFacade } from '@client/core/auth/auth.facade';
import '@client/core/bus/core-bus-events';
import { ServiceBus } from '@client/core/bus/service-bus';
import { ButtonComponent } from '@client/ui-kit/button/button.component';
import { FocusOnShowDirective } from '@client/ui-kit/field/focus-on-show.directive';
import { Warning_Duotone } from '@client/ui-kit/icons/generated/Warning_Duotone';
import { LoaderComponent } from '@client/ui-kit/loader/loader.component';

import { AUTHENTICATION_FAILED } from '../authentication-failed';
import { AuthIntroComponent } from '../frame/auth-intro.component';
import { AuthWrapperComponent } from '../frame/auth-wrapper.component';
import { WayOutComponent } from './way-out.component';

/**
 * Shown when a person's permissions couldn't be loaded after the sign-in. It is left as soon as they are
 * there.
 */
@Component({
  selector: 'halvio-auth-error',
  imports: [
    AuthIntroComponent,
    AuthWrapperComponent,
    ButtonComponent,
    FocusOnShowDirective,
    LoaderComponent,
    WayOutComponent,
  ],
  template: `
    <halvio-auth-wrapper>
      <div class="view">
        <halvio-auth-intro
          class="warning"
          heading="Whoops!"
          tabindex="-1"
          vynFocusOnShow
          [sideIcon]="icons.Warning_Duotone"
          >{{ message }}</halvio-auth-intro
        >
        @if (isSignedIn()) {
          <div class="action">
            <button class="vyn-button vyn-primary large-button" (click)="tryAgain()">
              @if (isTrying()) {
                <vyn-loader class="small-loader" />
              }
              Try again
            </button>
          </div>
        }
        <halvio-way-out />
      </div>
    </halvio-auth-wrapper>
  `,
  styleUrl: '../frame/auth-view.scss',
})
export class AuthErrorPage {
  private readonly auth = inject(AuthFacade);

  protected readonly message = AUTHENTICATION_FAILED;
  protected readonly icons = { Warning_Duotone };
  protected readonly isSignedIn = computed(() => Boolean(this.auth.sessionToken()));
  protected readonly isTrying = signal(false);

  constructor() {
    inject(ServiceBus)
      .on('FailedToAuthenticate')
      .pipe(takeUntilDestroyed())
      .subscribe(() => this.isTrying.set(false));
  }

  /** Renews the session, which loads the permissions again; once they are there, this page is left. */
  protected async tryAgain(): Promise<void> {
    this.isTrying.set(true);
    await this.auth.verifyToken().catch(() => this.isTrying.set(false));
  }
}
