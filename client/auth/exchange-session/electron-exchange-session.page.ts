import { Component, inject, signal } from '@angular/core';
import { ActivatedRoute, Router } from '@angular/router';

import { AuthFacade } from '@client/core/auth/auth.facade';
import { WindowToken } from '@client/core/environment/window-token';
import { StytchAuthService } from '@client/core/sign-in/stytch-auth.service';
import { LoaderComponent } from '@client/ui-kit/loader/loader.component';
import { AuthStateResponse, TrustedLogin } from '@common/protocol/auth-records';

import { AuthWrapperComponent } from '../frame/auth-wrapper.component';
import { SignInQuestionComponent } from '../handed-over-sign-in/sign-in-question.component';
import { OrgSignInComponent } from '../member-login/org-sign-in.component';
import { loginInOrg } from './login-in-org';

const EXCHANGE_FAILED = 'Failed to exchange session token';

/** Parameters that are removed from the address, because they are secret and only for this visit. */
const SECRETS = { session_token: null, refresh_token: null, primary_auth_transferred: null };

/**
 * The browser's part in an org switch of the desktop app. It goes on with the app's session or signs the
 * person in to the org, and then leads back to the app. Anybody can send a link with their own session, so
 * the page first shows whose it is and asks.
 */
@Component({
  selector: 'halvio-electron-exchange-session',
  imports: [AuthWrapperComponent, LoaderComponent, OrgSignInComponent, SignInQuestionComponent],
  template: `
    <halvio-auth-wrapper [error]="error()" (returnToLogin)="returnToLogin()">
      @if (isLoading()) {
        <vyn-loader />
      } @else if (offered(); as offered) {
        <halvio-sign-in-question (accept)="take(offered)" (refuse)="leave()">
          A link wants to log this browser in to {{ offered.organization?.organization_name }} as
          <strong>{{ offered.member?.email_address }}</strong>. Continue only if you have just switched
          organizations in the desktop app yourself.
        </halvio-sign-in-question>
      } @else {
        <halvio-org-sign-in [login]="trustedLogin()" [orgName]="orgName" (returnToLogin)="returnToLogin()" />
      }
    </halvio-auth-wrapper>
  `,
})
export class ElectronExchangeSessionPage {
  private readonly auth = inject(StytchAuthService);
  private readonly facade = inject(AuthFacade);
  private readonly router = inject(Router);
  private readonly window = inject(WindowToken);
  private readonly query = inject(ActivatedRoute).snapshot.queryParamMap;

  protected readonly orgName = this.text('org_name');
  protected readonly isLoading = signal(true);
  protected readonly trustedLogin = signal<TrustedLogin | undefined>(undefined);
  /** The session whose tokens are in the address. */
  protected readonly offered = signal<AuthStateResponse | undefined>(undefined);
  protected readonly error = signal('');

  constructor() {
    this.auth.registerAuthContext({
      isElectronAuth: true,
      nextRoute: this.text('next_route') || '/',
      electronProtocol: this.text('electron_protocol'),
      prNumber: this.text('pr_number'),
    });
    // The router hasn't finished the navigation to this page yet.
    setTimeout(() => void this.initSessionExchange());
  }

  protected async returnToLogin(): Promise<void> {
    this.auth.clearStorageValues();
    await this.router.navigate(['/login'], {
      queryParams: {
        showEmailInput: true,
        is_electron: true,
        electron_protocol: this.text('electron_protocol'),
        pr_number: this.text('pr_number') || null,
        next_route: this.text('next_route') || null,
      },
    });
  }

  protected async take({ session_token, refresh_token }: AuthStateResponse): Promise<void> {
    this.isLoading.set(true);
    try {
      if (await this.auth.registerNewAuthToken(session_token ?? '', refresh_token ?? '')) {
        await this.router.navigateByUrl('/mfa-auth');
      }
    } catch {
      this.error.set(EXCHANGE_FAILED);
    }
  }

  /** Goes back to the browser's own session. That is only in the storage, so the page has to load anew. */
  protected leave(): void {
    this.window.location.assign(this.window.document.baseURI);
  }

  private async initSessionExchange(): Promise<void> {
    await this.router.navigate([], {
      queryParams: SECRETS,
      queryParamsHandling: 'merge',
      replaceUrl: true,
    });
    const [sessionToken, refreshToken] = [this.text('session_token'), this.text('refresh_token')];
    if (this.text('primary_auth_transferred') === 'true' && sessionToken && refreshToken) {
      await this.auth
        .lookUpSession(refreshToken, sessionToken)
        .then(this.offered.set, () => this.error.set(EXCHANGE_FAILED));
    } else {
      const logins = await this.facade.getTrustedLogins();
      this.trustedLogin.set(loginInOrg(logins, this.text('new_stytch_org_id'), this.text('email')));
    }
    this.isLoading.set(false);
  }

  private text(key: string): string {
    return this.query.get(key) ?? '';
  }
}
