import { Location } from '@angular/common';
import { Component, inject, signal } from '@angular/core';
import { ActivatedRoute, RouterLink } from '@angular/router';

import { StytchAuthService } from '@client/core/sign-in/stytch-auth.service';
import { ButtonComponent } from '@client/ui-kit/button/button.component';
import { FocusOnShowDirective } from '@client/ui-kit/field/focus-on-show.directive';
import { Mark } from '@client/ui-kit/icons/generated/Mark';
import { IconComponent } from '@client/ui-kit/icons/icon.component';

import { AuthIntroComponent } from '../frame/auth-intro.component';
import { AuthWrapperComponent } from '../frame/auth-wrapper.component';
import { hideFromAddress } from '../handed-over-sign-in/sign-in-by-link';

/** The page behind the link of a lock-out mail. It opens the account again, without signing anybody in. */
@Component({
  selector: 'halvio-magic-link-authentication',
  imports: [
    AuthIntroComponent,
    AuthWrapperComponent,
    ButtonComponent,
    FocusOnShowDirective,
    IconComponent,
    RouterLink,
  ],
  template: `
    <halvio-auth-wrapper [error]="error()" [wideContainer]="true">
      @if (isUnlocked()) {
        <div class="view">
          <halvio-auth-intro heading="Account unlocked" tabindex="-1" vynFocusOnShow
            >You can now log in to Halvio.</halvio-auth-intro
          >
          <div class="action">
            <a class="vyn-button vyn-primary large-button" routerLink="/login">Log in</a>
          </div>
        </div>
      } @else {
        <div class="waiting" role="status">
          <vyn-icon class="color-zib-theme" [icon]="icons.Mark" />
          <p>Unlocking your account...</p>
        </div>
      }
    </halvio-auth-wrapper>
  `,
  styleUrls: ['../frame/auth-view.scss', './waiting.scss'],
})
export class MagicLinkAuthenticationPage {
  private readonly auth = inject(StytchAuthService);
  private readonly location = inject(Location);

  protected readonly icons = { Mark };
  protected readonly error = signal('');
  /**
   * Whether the account is open again. Noted in the history, since a link can't be used again after the page was
   * reloaded.
   */
  protected readonly isUnlocked = signal(stateOf(this.location).isUnlocked === true);

  constructor() {
    const token = inject(ActivatedRoute).snapshot.queryParamMap.get('token');
    hideFromAddress(this.location, 'token');
    if (token) {
      void this.unlock(token);
    } else if (!this.isUnlocked()) {
      this.error.set('This unlock link is invalid.');
    }
  }

  private async unlock(token: string): Promise<void> {
    try {
      await this.auth.unlockMember(token);
      this.isUnlocked.set(true);
      this.location.replaceState(this.location.path(), '', { ...stateOf(this.location), isUnlocked: true });
    } catch (error) {
      this.error.set((error as Error).message || 'There was an error unlocking your account.');
    }
  }
}

const stateOf = (location: Location) => (location.getState() ?? {}) as { readonly isUnlocked?: boolean };
