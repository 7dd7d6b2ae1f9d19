/*
 * Picks one of two views by whether a remembered login was passed in. With one, the member's
 * address, the org's vendor id, its SSO connections and the methods for that kind of member go to
 * the member login. Without one, it names the org and emits an event for the parent, and doesn't
 * navigate itself.
 */
import { Component, computed, input, output } from '@angular/core';

import { ButtonComponent } from '@client/ui-kit/button/button.component';
import { FocusOnShowDirective } from '@client/ui-kit/field/focus-on-show.directive';
import { TrustedLogin } from '@common/protocol/auth-records';

import { AuthIntroComponent } from '../frame/auth-intro.component';
import { MemberLoginComponent } from './member-login.component';

/**
 * The way into one org: with the org's own sign-in if this device knows the person there, otherwise on the
 * sign-in page.
 */
@Component({
  selector: 'halvio-org-sign-in',
  imports: [AuthIntroComponent, ButtonComponent, FocusOnShowDirective, MemberLoginComponent],
  template: `
    @if (login(); as login) {
      <halvio-member-login
        [allowedAuthMethods]="authMethods()"
        [emailAddress]="login.member.emailAddress"
        [organizationId]="login.organization.stytchOrgId"
        [ssoActiveConnections]="login.organization.ssoActiveConnections ?? []"
      />
    } @else {
      <div class="view">
        <halvio-auth-intro heading="Log in to Access This Organization" tabindex="-1" vynFocusOnShow>
          You haven't logged into {{ orgName() }} on this device yet. Sign in to continue.
        </halvio-auth-intro>
        <div class="action">
          <button class="vyn-button vyn-primary large-button" (click)="returnToLogin.emit()">Log in</button>
        </div>
      </div>
    }
  `,
  styleUrl: '../frame/auth-view.scss',
})
export class OrgSignInComponent {
  /** The person's account in the org, as this device remembers it. */
  readonly login = input<TrustedLogin>();
  readonly orgName = input('');
  readonly returnToLogin = output();

  protected readonly authMethods = computed(() => {
    // Without a login both parts are undefined, and the result is an empty list.
    const { member, organization } = this.login() ?? {};
    // Guests have a list of their own. If the org has none for them, a guest gets an empty list
    // and not the one for full members.
    const methods = member?.isGuestUser
      ? organization?.allowedAuthMethodsForGuestUsers
      : organization?.allowedAuthMethods;
    return methods ?? [];
  });
}
